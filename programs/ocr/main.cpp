// Reads the text of a picture of a page, for addons/ocr/OcrModule.cpp.
//
//   ocr REQUEST
//
// The request is a file in JSON that addons/ocr/OcrModule.cpp writes. The result is one, too:
//
//   {"Page": {"Para": [{"Line": [{"box": [left, top, right, bottom], "Word": [
//     {"x": ..., "y": ..., "length": ..., "font-size": ..., "text": "...", "orientation": "U"}]}]}]}}
//
// Lengths are in points. x and y are where a word begins: the left end of its lower edge, as it is read. But where a
// word runs upwards ("L"), y is its end.
#include <leptonica/allheaders.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>
#include <tesseract/baseapi.h>
#include <tesseract/resultiterator.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <sstream>
#include <string>
#include <vector>

#include "PageRequest.h"

namespace {

using tesseract::PageIteratorLevel;
using Writer = rapidjson::Writer<rapidjson::StringBuffer>;

struct Box {
  int left, top, right, bottom;
};

struct Request {
  int width, height, stride, dpi;
  std::string language, picture, result, data;
  bool is_turned, counts_from_bottom;
  double points_across, points_down;  // of a pixel
  std::vector<Box> wanted, ignored;
};

// "left,top,width,height,left,..."
std::vector<Box> ReadBoxes(const char* text) {
  std::vector<Box> boxes;
  std::istringstream numbers(text);
  double left, top, width, height;
  char comma;
  while (numbers >> left >> comma >> top >> comma >> width >> comma >> height >> comma)
    boxes.push_back({static_cast<int>(left), static_cast<int>(top), static_cast<int>(left + width),
                     static_cast<int>(top + height)});
  return boxes;
}

Request ReadRequest(const char* path) {
  const PageRequest in(path);
  return {in.GetNumber("width"),
          in.GetNumber("height"),
          in.GetNumber("stride"),
          in.GetNumber("dpi"),
          in.GetText("language"),
          in.GetText("bitmap_path"),
          in.GetText("result_path"),
          in.GetText("data_path"),
          in.IsTrue("auto_rotate"),
          in.IsTrue("use_page_coords"),
          std::atof(in.GetText("scalar_w")),
          std::atof(in.GetText("scalar_h")),
          ReadBoxes(in.GetText("txt_zones")),
          ReadBoxes(in.GetText("ignore_zones"))};
}

template <class Do>
void ForRows(const Request& request, const Box& box, Do&& work) {
  const int left = std::clamp(box.left, 0, request.width), right = std::clamp(box.right, left, request.width);
  const int top = std::clamp(box.top, 0, request.height), bottom = std::clamp(box.bottom, top, request.height);
  for (int y = top; y < bottom; ++y) work(size_t(y) * request.stride + left, size_t(right - left));
}

// What isn't to be read becomes white.
void ClearRest(const Request& request, std::vector<unsigned char>& pixels) {
  if (!request.wanted.empty()) {
    std::vector<unsigned char> rest(pixels.size(), 255);
    for (const Box& box : request.wanted)
      ForRows(request, box, [&](size_t at, size_t count) { std::copy_n(&pixels[at], count, &rest[at]); });
    pixels.swap(rest);
  }
  for (const Box& box : request.ignored)
    ForRows(request, box, [&](size_t at, size_t count) { std::fill_n(&pixels[at], count, 255); });
}

class Results {
public:
  Results(const Request& request, tesseract::ResultIterator& words) : m_request(request), m_words(words) {}

  std::string Write() {
    Open("Page");
    m_out.StartObject();
    m_out.Key("Para");
    m_out.StartArray();
    bool is_open = false;
    do {
      if (m_words.Empty(tesseract::RIL_WORD) || IsRemnant()) continue;
      if (m_words.IsAtBeginningOf(tesseract::RIL_PARA) || !is_open) {
        if (is_open) EndLine(), EndList();
        StartList("Line");
        StartLine();
      } else if (m_words.IsAtBeginningOf(tesseract::RIL_TEXTLINE)) {
        EndLine();
        StartLine();
      }
      is_open = true;
      WriteWord();
    } while (m_words.Next(tesseract::RIL_WORD));
    if (is_open) EndLine(), EndList();
    m_out.EndArray();
    m_out.EndObject();
    m_out.EndObject();
    return m_text.GetString();
  }

private:
  void Open(const char* name) {
    m_out.StartObject();
    m_out.Key(name);
  }
  void StartList(const char* name) {
    Open(name);
    m_out.StartArray();
  }
  void EndList() {
    m_out.EndArray();
    m_out.EndObject();
  }
  void Put(const char* name, double number) {
    m_out.Key(name);
    m_out.Double(number);
  }
  double Across(int x) const { return x * m_request.points_across; }
  double Down(int y) const { return (m_request.counts_from_bottom ? m_request.height - y : y) * m_request.points_down; }

  // What is left around words that were cleared away, such as rules and dots, looks like letters, too.
  bool IsRemnant() const {
    constexpr float kCertain = 80;  // percent
    return !m_request.ignored.empty() && m_words.Confidence(tesseract::RIL_WORD) < kCertain;
  }

  void StartLine() {
    Open("box");
    Box box{};
    m_words.BoundingBox(tesseract::RIL_TEXTLINE, &box.left, &box.top, &box.right, &box.bottom);
    m_line = box;
    m_out.StartArray();
    m_out.Double(Across(box.left));
    m_out.Double(Down(box.top));
    m_out.Double(Across(box.right));
    m_out.Double(Down(box.bottom));
    m_out.EndArray();
    m_out.Key("Word");
    m_out.StartArray();
  }
  void EndLine() { EndList(); }

  // A word is as high as its letters are. But a dash or a dot isn't the height of its line.
  static void Grow(int& from, int& to, int line) {
    const int least = line * 3 / 5, more = std::max(least - (to - from), 0);
    from -= more / 2;
    to += more - more / 2;
  }

  void WriteWord() {
    const std::unique_ptr<char[]> text(m_words.GetUTF8Text(tesseract::RIL_WORD));
    Box box{};
    if (!text || !m_words.BoundingBox(tesseract::RIL_WORD, &box.left, &box.top, &box.right, &box.bottom)) return;
    tesseract::Orientation orientation;
    tesseract::WritingDirection direction;
    tesseract::TextlineOrder order;
    float skew;
    m_words.Orientation(&orientation, &direction, &order, &skew);
    const bool is_upright =
        orientation == tesseract::ORIENTATION_PAGE_UP || orientation == tesseract::ORIENTATION_PAGE_DOWN;
    if (is_upright)
      Grow(box.top, box.bottom, m_line.bottom - m_line.top);
    else
      Grow(box.left, box.right, m_line.right - m_line.left);
    const double width = (box.right - box.left) * m_request.points_across,
                 height = (box.bottom - box.top) * m_request.points_down;
    const bool begins_right =
        orientation == tesseract::ORIENTATION_PAGE_LEFT || orientation == tesseract::ORIENTATION_PAGE_DOWN;
    m_out.StartObject();
    Put("x", Across(begins_right ? box.right : box.left));
    Put("y", Down(orientation == tesseract::ORIENTATION_PAGE_UP ? box.bottom : box.top));
    Put("length", is_upright ? width : height);
    Put("font-size", is_upright ? height : width);
    m_out.Key("text");
    m_out.String(text.get());
    m_out.Key("orientation");
    m_out.String(orientation == tesseract::ORIENTATION_PAGE_UP      ? "U"
                 : orientation == tesseract::ORIENTATION_PAGE_LEFT  ? "L"
                 : orientation == tesseract::ORIENTATION_PAGE_RIGHT ? "R"
                                                                    : "D");
    m_out.EndObject();
  }

  const Request& m_request;
  tesseract::ResultIterator& m_words;
  Box m_line{};
  rapidjson::StringBuffer m_text;
  Writer m_out{m_text};
};

std::string Recognize(const Request& request) {
  tesseract::TessBaseAPI engine;
  std::string languages = request.language.empty() ? "eng" : request.language;
  std::replace(languages.begin(), languages.end(), ' ', '+');
  const char* const folder = request.data.empty() ? nullptr : request.data.c_str();
  if (engine.Init(folder, languages.c_str(), tesseract::OEM_LSTM_ONLY) != 0)
    Fail("The language data can't be read: " + languages);
  engine.SetPageSegMode(request.is_turned ? tesseract::PSM_AUTO_OSD : tesseract::PSM_AUTO);
  std::vector<uint8_t> pixels = ReadPixels(request.picture, request.width, request.height, request.stride);
  ClearRest(request, pixels);
  engine.SetImage(pixels.data(), request.width, request.height, 1, request.stride);
  engine.SetSourceResolution(std::max(request.dpi, 70));  // lower ones are taken for mistakes
  if (engine.Recognize(nullptr) != 0) Fail("The page can't be read");
  const std::unique_ptr<tesseract::ResultIterator> words(engine.GetIterator());
  return words ? Results(request, *words).Write() : R"({"Page": {"Para": []}})";
}

// The engine's threads wait for each other so eagerly that pages side by side take thirty times as long. They heed this
// only when the program starts.
void UseOneThread(char** arguments) {
  constexpr char kLimit[] = "OMP_THREAD_LIMIT";
  if (std::getenv(kLimit)) return;
  setenv(kLimit, "1", 1);
  execv("/proc/self/exe", arguments);
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) Fail("Wrong arguments");
  UseOneThread(arguments);
  setMsgSeverity(L_SEVERITY_NONE);
  const Request request = ReadRequest(arguments[1]);
  WriteResult(request.result, Recognize(request));
}
