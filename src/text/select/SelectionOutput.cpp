/*
 * Puts a selection together piece by piece: its text, its areas and, if wanted, its HTML. Add
 * takes a range of glyphs from a word, and the other calls put blanks and breaks between such
 * pieces. The span of the last style stays open from one word to the next, with m_style as its
 * mark. So Finish has to come last: it closes the span and brings text with letters from right to
 * left into its logical order.
 */
#include "text/select/SelectionOutput.h"

#include <algorithm>

#include "base/text/BIDIwrap.h"
#include "base/text/ScriptClass.h"
#include "base/text/XmlEscape.h"
#include "graphics/vector/QuadMerge.h"

namespace qox::PDF::Text {
namespace {

// The first unit of a glyph, counted in its word. Those of one glyph, as of a ligature, have the same place.
size_t FindUnit(const WordView& word, int glyph) {
  const size_t count = word.GetText().size();
  if (count == static_cast<size_t>(word.GetGlyphCount())) return static_cast<size_t>(glyph);
  const Quad* const quads = word.text->quads.data() + static_cast<size_t>(word.word[e_text_begin]);
  size_t unit = 0;
  // With the three units "fin" in two glyphs, the first of them a ligature, glyph 1 begins at unit
  // 2.
  for (; glyph > 0 && unit < count; --glyph) {
    const Quad& first = quads[unit];
    do {
      ++unit;
    } while (unit < count && quads[unit] == first);
  }
  return unit;
}

// From the beginning of one glyph to the end of another one. The text may run against its areas.
Quad GetArea(const WordView& word, int first, int end) {
  const Quad whole = word.GetQuad(), a = word.GetGlyphQuad(first), b = word.GetGlyphQuad(end - 1);
  const bool runs_back = Dot(b[0] - a[0], whole[1] - whole[0]) < 0;
  const Quad &left = runs_back ? b : a, &right = runs_back ? a : b;
  const Point way = whole[1] - whole[0];
  const double square = Dot(way, way);
  if (square == 0) return whole;
  // Both are shifts along the word, one from its beginning and one from its end. In a word 20
  // long, a glyph from 5 to 10 gives 5 and -10. The height remains that of the whole word.
  const Point from = way * (Dot(left[0] - whole[0], way) / square), to = way * (Dot(right[1] - whole[1], way) / square);
  return {whole[0] + from, whole[1] + to, whole[2] + to, whole[3] + from};
}

bool EndsRightToLeft(std::u16string_view text) noexcept {
  for (size_t i = text.size(); i-- > 0;) {
    const char16_t u = text[i];
    // The last letter that is found decides. Digits, blanks and marks are passed over.
    if (Uni::IsRightToLeftChar(u)) return true;
    if ((u >= 'A' && u <= 'Z') || (u >= 'a' && u <= 'z') || (u >= 0xFB00 && u <= 0xFB06)) return false;
  }
  return false;
}

}  // namespace

void SelectionOutput::Add(const WordView& word, int first, int end, double letters) {
  if (first >= end) return;
  AddUnits(word, FindUnit(word, first), FindUnit(word, end));
  const Quad area = GetArea(word, first, end);
  // The mean width of the glyphs in this piece: four glyphs on a length of 20 make 5, and with
  // letters at 0.5 MergeQuads gets 2.5.
  const double letter = Length(area[1] - area[0]) / (end - first);
  if (m_out.quads.empty() || !MergeQuads(m_out.quads.back(), area, letters * letter)) m_out.quads.push_back(area);
}

void SelectionOutput::AddUnits(const WordView& word, size_t first, size_t end) {
  const size_t begin = static_cast<size_t>(word.word[e_text_begin]);
  const std::u16string_view units = word.text->units;
  m_out.text += units.substr(begin + first, end - first);
  if (!m_with_html) return;
  for (size_t i = begin + first; i < begin + end;) {
    const uint32_t number = word.text->style_of[i];
    size_t next = i + 1;
    while (next < begin + end && word.text->style_of[next] == number) ++next;
    const Style* const style = &word.text->styles[number];
    // Styles are compared by their address, so an equal one of another page text opens a new span.
    if (style != m_style) {
      if (m_style) m_out.html += "</span>\n";
      m_out.html += "<span style=\"" + ToCSS(*style) + "\">";
      m_style = style;
    }
    m_out.html += XMLEscapeCodePointsToAscii({units.data() + i, next - i});
    i = next;
  }
}

void SelectionOutput::AddSpace() {
  if (m_out.text.empty()) return;
  m_out.text += u' ';
  if (m_with_html) m_out.html += ' ';
}

void SelectionOutput::AddLineBreak() {
  m_out.text += u"\r\n";
  if (m_with_html) m_out.html += "<br>";
}

void SelectionOutput::JoinLines(bool in_one_paragraph, bool right_to_left) {
  std::u16string& text = m_out.text;
  if (text.empty()) return;
  if (IsHyphen(text.back())) {
    // The halves of a divided word are joined: "exam-" and "ple" make "example". The HTML still
    // ends with the hyphen, too, because a span isn't closed before the next style or Finish.
    text.pop_back();
    // The references of all hyphens but the plain one are longer.
    if (m_with_html) m_out.html.erase(m_out.html.back() == ';' ? m_out.html.rfind('&') : m_out.html.size() - 1);
  } else {
    // Text from right to left keeps its line breaks even within a paragraph.
    const bool goes_on = in_one_paragraph && !right_to_left && !EndsRightToLeft(text);
    text += goes_on ? u" " : u"\r\n";
    if (m_with_html) m_out.html += ' ';
  }
  if (!in_one_paragraph && m_with_html) m_out.html += "\n<br>\n<br>\n";
}

void SelectionOutput::Finish(bool right_to_left) {
  if (m_style) m_out.html += "</span>";
  std::u16string& text = m_out.text;
  if (std::none_of(text.begin(), text.end(), Uni::IsRightToLeftChar)) return;
  // The HTML keeps the order in which the pieces came.
  const std::vector<char16_t> logical = ICU::VisualToLogical({text.begin(), text.end()}, right_to_left, right_to_left);
  text.assign(logical.begin(), logical.end());
}

}  // namespace qox::PDF::Text
