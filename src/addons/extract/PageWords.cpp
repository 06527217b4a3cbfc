/*
 * Collects the words of a page and writes them in two forms. ReadWords walks the lines that the
 * text extractor finds within the crop box, and with zones sends each word through Cut, which
 * keeps the letters inside. DescribeWords and PackBoxes take that list and use View to bring its
 * places to the page as it is seen, one as JSON in points, the other as raw doubles. Both keep the
 * order of the list, so the boxes and the JSON match word by word.
 */
#include "addons/extract/PageWords.h"

#include <algorithm>
#include <bit>
#include <optional>

#include "base/values/JSON.h"
#include "text/page/TextExtractor.h"

namespace qox::PDF {

namespace {

static_assert(std::endian::native == std::endian::little);  // as the boxes are

ExtractedWord Take(const Text::WordView& word) {
  const UStringRef text = word.GetText();
  // The quads lie in one array for the whole text, so the word's start in the text is also the
  // start of its quads, one a unit. Text and quads are copied, since the result outlives the
  // extractor in ReadWords.
  const auto first = word.text->quads.begin() + static_cast<ptrdiff_t>(word.word[Text::e_text_begin]);
  return {word.GetBox(), {text.data(), text.size()}, {first, first + text.size()}};
}

// The letters that lie in the area, as one word for each run of them
void Cut(const ExtractedWord& word, ExtractionArea& area, std::vector<ExtractedWord>& words) {
  // The whole is taken a little below 1, so that rounding does not send a covered word through the
  // loop. There a letter needs half its area inside: shares of 1, 0.9, 0.2 and 0.7 for "Town"
  // leave the two words "To" and "n".
  constexpr double kWhole = 0.999999, kMost = 0.5;
  const double share = area.GetShare(ToQuad(word.box, {}));
  if (share == 0) return;
  if (share >= kWhole) return words.push_back(word);
  bool is_open = false;
  for (size_t i = 0; i < word.text.size(); ++i) {
    const bool stays = area.GetShare(word.quads[i]) >= kMost;
    // The new word starts with the box of its first letter; an empty box at the origin would
    // stretch every union to there.
    if (stays && !is_open) words.push_back({BoxOf(word.quads[i])});
    if (stays) {
      words.back().box = Unite(words.back().box, BoxOf(word.quads[i]));
      words.back().text += word.text[i];
      words.back().quads.push_back(word.quads[i]);
    }
    is_open = stays;
  }
}

// From the page's space to points or shares of it as it is seen. What lies beside the page comes to its edge.
class View {
public:
  View(const Page& page, bool from_top)
      : m_matrix(page.GetDefaultMatrix(from_top)), m_width(page.GetPageWidth()), m_height(page.GetPageHeight()) {}

  Point Convert(Point p) const {
    m_matrix.Mult(&p.x, &p.y);
    return {std::clamp(p.x, 0.0, m_width), std::clamp(p.y, 0.0, m_height)};
  }
  Rect Convert(const Rect& box) const {
    // Turning or flipping the page can swap the corners: from the top of a page 200 high, 140 and
    // 160 become 60 and 40. Unite puts them in order again.
    const Point a = Convert(Point(box.x1, box.y1)), b = Convert(Point(box.x2, box.y2));
    return Unite({a.x, a.y, a.x, a.y}, {b.x, b.y, b.x, b.y});
  }
  double GetWidth() const { return m_width; }
  double GetHeight() const { return m_height; }

private:
  Matrix2D m_matrix;
  double m_width, m_height;
};

void WriteNumbers(std::initializer_list<double> numbers, JSONTextWriter& out) {
  out.StartArray();
  for (const double number : numbers) out.Double(number);
  out.EndArray();
}

}  // namespace

std::vector<ExtractedWord> ReadWords(const Page& page, const ExtractionZones* zones) {
  std::optional<ExtractionArea> area;
  if (zones) area.emplace(page, *zones);
  Text::TextExtractor text;
  const Rect shown = page.GetCropBox();
  text.Begin(page, &shown, Text::e_drop_hidden);
  std::vector<ExtractedWord> words;
  for (Text::LineView line = Text::FirstLine(text.GetText()); line.IsValid(); line = line.GetNext()) {
    for (Text::WordView word = line.GetFirstWord(); word.IsValid(); word = word.GetNext()) {
      if (area)
        Cut(Take(word), *area, words);
      else
        words.push_back(Take(word));
    }
  }
  return words;
}

std::string DescribeWords(const Page& page, const std::vector<ExtractedWord>& words, bool with_quads) {
  const View view(page, true);
  JSONTextWriter out;
  out.StartObject();
  out.Key("page_words");
  out.StartArray();
  for (const ExtractedWord& word : words) {
    const Rect box = view.Convert(word.box);
    out.StartObject();
    out.Key("rect");
    WriteNumbers({box.x1, box.y1, box.x2, box.y2}, out);
    out.Key("content");
    out.String(UString(UStringRef(word.text)).ConvertToUtf8());
    if (with_quads) {
      out.Key("chars_quad_glyph");
      out.StartArray();
      // These are units of UTF-16, so a character beyond the basic plane has two quads for its one
      // character in "content".
      for (const Quad& quad : word.quads) {
        out.StartArray();
        for (const Point corner : quad) {
          const Point seen = view.Convert(corner);
          WriteNumbers({seen.x, seen.y}, out);
        }
        out.EndArray();
      }
      out.EndArray();
    }
    out.EndObject();
  }
  out.EndArray();
  out.EndObject();
  return out.GetText().ToStdString();
}

std::string PackBoxes(const Page& page, const std::vector<ExtractedWord>& words) {
  const View view(page, false);
  std::string packed;
  for (const ExtractedWord& word : words) {
    const Rect box = view.Convert(word.box);
    // On an unturned page of 400 by 200, a box from (40, 140) to (80, 160) becomes 0.1, 0.7, 0.2,
    // 0.8. That makes 32 bytes a word with nothing between them.
    const double sides[] = {box.x1 / view.GetWidth(), box.y1 / view.GetHeight(), box.x2 / view.GetWidth(),
                            box.y2 / view.GetHeight()};
    packed.append(reinterpret_cast<const char*>(sides), sizeof sides);
  }
  return packed;
}

}  // namespace qox::PDF
