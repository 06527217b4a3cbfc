/*
 * Writes the text of a page for viewers in two forms. MakeTextData nests flows, paragraphs and
 * lines, and gives words as numbers of glyphs on the page, which it finds by the position of each
 * character. MakeOldTextData writes flat lists instead: the characters, their positions, the
 * structure of lines and words, and the quads, with coordinates mapped by `to_page`.
 */
#include "convert/wvp/data/TextData.h"

#include <algorithm>

#include "base/text/XmlEscape.h"
#include "convert/pages/ViewerNamespace.h"
#include "convert/paint/PathMarkup.h"
#include "convert/wvp/data/QuadCode.h"
#include "text/page/LineWalk.h"

namespace qox::WVP {

using PDF::Text::LineView;
using PDF::Text::PageText;
using PDF::Text::WordView;
using Glyphs = std::span<const XPS::XpsPage::GlyphPlace>;

namespace {

// GetRanges joins numbers that rise by 1, so -1 would run together with a glyph 0 behind it; -3
// doesn't.
constexpr int32_t kNoGlyph = -3;

std::string GetStart() { return std::string("<TextData xmlns=\"") + PDF::kViewerNamespace + "\">"; }

int32_t FindGlyph(Glyphs glyphs, int32_t position) {
  // A binary search, so the glyphs have to be sorted by position.
  const auto found = std::ranges::lower_bound(glyphs, position, {}, &XPS::XpsPage::GlyphPlace::position);
  return found != glyphs.end() && found->position == position ? found->glyph : kNoGlyph;
}

// Empty when the page shows nothing of the word.
std::string GetRanges(const WordView& word, Glyphs glyphs) {
  const auto begin = static_cast<size_t>(word.word[PDF::Text::e_text_begin]);
  const auto length = static_cast<size_t>(word.word[PDF::Text::e_text_length]);
  std::vector<int32_t> numbers;
  for (size_t i = begin; i < begin + length; ++i) {
    const int32_t position = word.text->positions[i];
    const bool is_same = i > begin && position == word.text->positions[i - 1];
    // Characters that share a position, as those of a ligature may, get the glyph once; the others
    // only hold their place.
    const int32_t glyph = position < 0 || is_same ? kNoGlyph : FindGlyph(glyphs, position);
    // Places without a glyph are dropped until the first glyph is found, so a word that has none
    // ends up empty. Later ones stay, to keep the count of characters right.
    if (glyph != kNoGlyph || !numbers.empty()) numbers.push_back(glyph);
  }
  std::string ranges;
  for (size_t i = 0, next; i < numbers.size(); i = next) {
    // A run is its first number and how many follow: 5, 6, 7, -3, 9 becomes "5:2,-3,9".
    for (next = i + 1; next < numbers.size() && numbers[next] == numbers[next - 1] + 1;) ++next;
    if (i > 0) ranges += ',';
    ranges += std::to_string(numbers[i]);
    if (next > i + 1) ranges += ':' + std::to_string(next - i - 1);
  }
  return ranges;
}

std::string GetWords(const LineView& line, Glyphs glyphs) {
  std::string words;
  for (WordView word = line.GetFirstWord(); word.IsValid(); word = word.GetNext()) {
    const std::string ranges = GetRanges(word, glyphs);
    if (!ranges.empty()) words += (words.empty() ? "" : " ") + ranges;
  }
  return words;
}

}  // namespace

std::string MakeTextData(const PageText& text, Glyphs glyphs) {
  std::string markup = GetStart();
  int flow = -1, paragraph = -1;
  for (LineView line = PDF::Text::FirstLine(text); line.IsValid(); line = line.GetNext()) {
    const std::string words = GetWords(line, glyphs);
    // Skipped before any tag is opened, so that no flow or paragraph comes out empty.
    if (words.empty()) continue;
    const bool is_new_flow = line.GetFlow() != flow;
    // A new flow also begins a new paragraph, even if the number of the paragraph is the same. The
    // -1 at the start means that nothing is open yet.
    if (is_new_flow || line.GetParagraph() != paragraph) {
      if (flow != -1) markup += "</P>";
      if (is_new_flow) markup += flow != -1 ? "</F><F>" : "<F>";
      markup += "<P>";
      flow = line.GetFlow();
      paragraph = line.GetParagraph();
    }
    markup += "<L>" + words + "</L>";
  }
  return markup + (flow != -1 ? "</P></F></TextData>" : "</TextData>");
}

namespace {

class Numbers {
public:
  Numbers& Add(double value) {
    if (!m_text.empty()) m_text += ',';
    PDF::AppendNumber(m_text, value, 2);
    return *this;
  }
  Numbers& Add(const Matrix2D& to_page, double x, double y) {
    to_page.Mult(&x, &y);
    return Add(x).Add(y);
  }
  Numbers& Add(const Matrix2D& to_page, std::span<const double> points) {
    for (size_t i = 0; i + 1 < points.size(); i += 2) Add(to_page, points[i], points[i + 1]);
    return *this;
  }
  const std::string& Get() const noexcept { return m_text; }

private:
  std::string m_text;
};

std::string GetStructure(const PageText& text, const Matrix2D& to_page) {
  using namespace PDF::Text;
  // Three counts and two x for an upright word; three counts and the eight coordinates of a quad
  // for a turned one. They must change together with what the loop below writes.
  constexpr int kWordSize = 5, kTurnedWordSize = 11;  // in numbers that are written here
  Numbers numbers;
  numbers.Add(static_cast<double>(text.LineCount()));
  for (LineView line = FirstLine(text); line.IsValid(); line = line.GetNext()) {
    const bool is_turned = line.IsTurned();
    const int box_size = is_turned ? 8 : 4;
    // The second number is the length of the line's record, with these two included, so a reader
    // can skip it: 3 upright words give 2 + 4 + 15 = 21, 3 turned ones 2 + 8 + 33 = 43.
    numbers.Add(line.line[e_word_count])
        .Add(2 + box_size + line.GetWordCount() * (is_turned ? kTurnedWordSize : kWordSize));
    const double* const box = line.line + (is_turned ? e_line_quad : e_line_box);
    numbers.Add(to_page, std::span(box, static_cast<size_t>(box_size)));
    for (WordView word = line.GetFirstWord(); word.IsValid(); word = word.GetNext()) {
      numbers.Add(word.word[e_glyph_count]).Add(word.word[e_text_begin]).Add(word.word[e_text_length]);
      if (is_turned) {
        numbers.Add(to_page, std::span(word.word + e_word_quad, 8));
        continue;
      }
      // An upright word gets only its two ends, as the box of the line has given the heights. The
      // y of that box merely completes the point for the matrix.
      for (const int side : {0, 1}) {
        double x = word.word[e_word_box + side], y = box[1];
        to_page.Mult(&x, &y);
        numbers.Add(x);
      }
    }
  }
  return numbers.Get();
}

}  // namespace

std::string MakeOldTextData(const PageText& text, const Matrix2D& to_page) {
  std::string markup = GetStart();
  if (!text.units.empty()) {
    Numbers offsets;
    std::vector<Quad> quads;
    // Every character has an offset, but only those with a position have a quad: positions 0, 1,
    // -1, 2 give four offsets and three quads.
    for (size_t i = 0; i < text.units.size(); ++i) {
      offsets.Add(text.positions[i]);
      if (text.positions[i] < 0) continue;  // a blank between words has no place
      // Moves the corners of the copy in `quads`; GetStructure still needs the coordinates of
      // `text` as they were, since it maps them itself.
      for (Point& corner : quads.emplace_back(text.quads[i])) to_page.Mult(&corner.x, &corner.y);
    }
    markup += "\n\n<UnicodeString>" + ToXMLText(text.units) + "</UnicodeString>\n\n<Offsets>" + offsets.Get() +
              "</Offsets>\n\n<Struct>" + GetStructure(text, to_page) + "</Struct>\n\n<Quads>" + EncodeQuads(quads) +
              "</Quads>\n";
  }
  return markup + "\n</TextData>";
}

}  // namespace qox::WVP
