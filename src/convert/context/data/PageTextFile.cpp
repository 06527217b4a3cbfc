/*
 * Writes the text of one page and the places of its letters as JSON. Describe extracts the text
 * once and fills four lists from it, with all places taken through the page's default matrix.
 * LineList flattens lines and words into a single row of numbers, in which a reader finds its way
 * by the counts and lengths stored ahead of the data. A change to that order has to be made in the
 * readers, too.
 */
#include "convert/context/data/PageTextFile.h"

#include "base/core/Exception.h"
#include "base/values/JSON.h"
#include "convert/context/base/OutputFiles.h"
#include "text/page/TextExtractor.h"

namespace qox::PDF {

namespace {

uint32_t ReadOptions(const JSONValue& wishes) {
  // Ligatures are kept whatever the caller wishes. The other options are off unless their flag is
  // true.
  uint32_t options = Text::e_keep_ligatures;
  const auto add = [&](const char* name, Text::Option option) {
    if (wishes.Get(name).GetBool()) options |= option;
  };
  add("noDupRemove", Text::e_keep_duplicates);
  add("punctBreak", Text::e_break_at_punctuation);
  add("removeHiddenText", Text::e_drop_hidden);
  add("noInvisibleText", Text::e_drop_invisible);
  add("extractUsingZorder", Text::e_content_order);
  return options;
}

class LineList {
public:
  LineList(const Text::PageText& text, const Matrix2D& to_view) : m_to_view(to_view) {
    double count = 0;
    for (Text::LineView line = Text::FirstLine(text); line.IsValid(); line = line.GetNext()) {
      // Lines without words are neither written nor counted, so the count in front matches what
      // follows.
      if (!line.GetWordCount()) continue;
      ++count;
      Add(line);
    }
    // The count is known only now. Putting it in front shifts the rest, which does no harm, as
    // lines store lengths and not positions.
    if (count > 0) numbers.insert(numbers.begin(), count);
  }

  std::vector<double> numbers;

private:
  void Add(const Text::LineView& line) {
    // A page turned by a quarter makes level text run up or down, so its lines need full quads as
    // well.
    const bool is_turned = line.IsTurned() || m_to_view.m_b != 0;  // also by the page
    const size_t begin = numbers.size();
    numbers.push_back(is_turned ? -line.GetWordCount() : line.GetWordCount());
    numbers.push_back(0);
    const Rect box = line.GetBox();
    // An upright box goes in as two corners, each moved by the matrix. With [1 0 0 -1 0 792], the
    // box 72 700 200 712 becomes 72 92 200 80, so the first y is the larger one.
    if (is_turned)
      Add(line.IsTurned() ? line.GetQuad() : ToQuad(box, {}));
    else
      Add({Point(box.x1, box.y1), Point(box.x2, box.y2)});
    for (Text::WordView word = line.GetFirstWord(); word.IsValid(); word = word.GetNext()) {
      numbers.push_back(word.GetGlyphCount());
      numbers.push_back(word.word[Text::e_text_begin]);
      numbers.push_back(word.word[Text::e_text_length]);
      if (is_turned) {
        Add(line.IsTurned() ? word.GetQuad() : ToQuad(word.GetBox(), {}));
      } else {
        const Rect place = word.GetBox().Transform(m_to_view);
        numbers.push_back(place.x1);
        numbers.push_back(place.x2);
      }
    }
    // Fills the place kept free above, counting the two leading numbers as well. A level line of
    // two words has 2 + 4 + 2 * 5 = 16 numbers, a turned one 2 + 8 + 2 * 11 = 32.
    numbers[begin + 1] = static_cast<double>(numbers.size() - begin);
  }

  template <class Points>
  void Add(const Points& points) {
    for (Point p : points) {
      // Mult changes its arguments, hence the copy of each point.
      m_to_view.Mult(&p.x, &p.y);
      numbers.push_back(p.x);
      numbers.push_back(p.y);
    }
  }
  // A braced list can't be deduced for a template parameter, so this overload names the type.
  void Add(std::initializer_list<Point> points) { Add<std::initializer_list<Point>>(points); }

  const Matrix2D m_to_view;
};

std::string Describe(const Page& page, uint32_t options) {
  Text::TextExtractor extractor;
  extractor.Begin(page, nullptr, options);
  // A reference into the extractor, which therefore has to live until the text is written.
  const Text::PageText& text = extractor.GetText();
  const Matrix2D to_view = page.GetDefaultMatrix(true);
  JSONTextWriter out(JSONTextWriter::e_compatible);
  const auto put_list = [&out](const char* name, const auto& numbers) {
    out.Key(name);
    out.StartArray();
    for (const double number : numbers) out.Double(number);
    out.EndArray();
  };
  std::vector<double> quads;
  for (const Quad& quad : text.quads) {
    for (Point corner : quad) {
      to_view.Mult(&corner.x, &corner.y);
      quads.insert(quads.end(), {corner.x, corner.y});
    }
  }
  out.StartObject();
  put_list("offsets", text.positions);
  put_list("quads", quads);
  out.Key("str");
  out.String(UString(UStringRef(text.units)).ConvertToUtf8());
  put_list("struct", LineList(text, to_view).numbers);
  out.EndObject();
  return out.GetText().ToStdString();
}

}  // namespace

JSONValue WritePageText(const OperationInput& input) {
  MakeTextOnce(input.GetText("dest"), [&] {
    const Page page = input.GetPage();
    // Checked only when the file has to be made. A missing "p" or one below 0 is handled by
    // GetPage.
    QOX_REQUIRE_AS("page.IsValid()", page.IsValid(), "Cannot obtain text data from invalid page");
    return Describe(page, ReadOptions(input.args.Get("textExtOptions")));
  });
  return JSONValue::Null();
}

}  // namespace qox::PDF
