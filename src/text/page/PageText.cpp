/*
 * Fills the store of a page's text: arrays that run in step, one entry a unit, and one array of
 * numbers with the records of lines and words. The calls nest: BeginLine, Add for a glyph, EndWord
 * behind a word, EndLine. BeginLine writes the head of a line's record before its counts are
 * known; the quads of the open word gather until EndWord writes its record, and EndLine completes
 * the head or takes an empty line back.
 */
#include "text/page/PageText.h"

#include <algorithm>
#include <cmath>

#include "base/text/PresentationForms.h"
#include "base/text/ScriptClass.h"

namespace qox::PDF::Text {
namespace {

double* Write(const Quad& quad, double* to) {
  for (const Point& corner : quad) *to++ = corner.x, *to++ = corner.y;
  return to;
}

// The memory goes from page to page, most of which are a little longer or shorter than the one before.
template <class List>
void ReserveMore(List& list, size_t size) {
  if (size > list.capacity()) list.reserve(size + size / 2);
}

// The first corner of the first one to the last of the last: right for all that stands in one line.
Quad Unite(const std::vector<Quad>& quads) {
  const Quad &a = quads.front(), &b = quads.back();
  return {a[0], b[1], b[2], a[3]};
}

}  // namespace

bool IsHyphen(char16_t u) noexcept { return u == 0xAD || u == '-' || u == 0x2010 || u == 0x2011 || u == 0xFF0D; }

void PageText::Clear() noexcept {
  units.clear();
  positions.clear();
  quads.clear();
  style_of.clear();
  styles.clear();
  lines.clear();
  word_count = 0;
  lacks_invisible = false;
  structure.reset();
}

PageTextWriter::PageTextWriter(PageText& text, uint32_t options) : m_text(text), m_options(options) {
  text.lines.assign(1, 0);
}

void PageTextWriter::Reserve(size_t glyphs) {
  // A quarter more for the separators: 4000 glyphs ask for room for 5000 units and 20000 numbers.
  const size_t units = glyphs + glyphs / 4;
  ReserveMore(m_text.units, units);
  ReserveMore(m_text.positions, units);
  ReserveMore(m_text.quads, units);
  ReserveMore(m_text.style_of, units);
  ReserveMore(m_text.lines, 4 * units);
}

void PageTextWriter::BeginLine(const Quad& quad, bool is_turned) {
  m_is_turned = is_turned;
  m_line = m_text.lines.size();
  m_word = m_text.units.size();
  const Rect box = BoxOf(quad);
  m_text.lines.insert(m_text.lines.end(), {0, 0, static_cast<double>(m_flow), static_cast<double>(m_paragraph), 0,
                                           box.x1, box.y1, box.x2, box.y2});
  if (!is_turned) return;
  m_text.lines.resize(m_line + e_turned_line_size);
  Write(quad, &m_text.lines[m_line + e_line_quad]);
}

void PageTextWriter::SetStyle(const Style& style) {
  const auto is_same = [&style](const Style& other) {
    return other.font == style.font && std::abs(other.size - style.size) < 0.01 && other.red == style.red &&
           other.green == style.green && other.blue == style.blue;
  };
  if (m_style < m_text.styles.size() && is_same(m_text.styles[m_style])) return;
  const auto known = std::find_if(m_text.styles.begin(), m_text.styles.end(), is_same);
  // For a new style this is the size of the list before it is added, hence its index. It is taken
  // first, since push_back may make the iterator invalid.
  m_style = static_cast<uint32_t>(known - m_text.styles.begin());
  if (known == m_text.styles.end()) m_text.styles.push_back(style);
}

void PageTextWriter::Append(char16_t unit, int32_t position, const Quad& quad) {
  m_text.units.push_back(unit);
  m_text.positions.push_back(position);
  m_text.style_of.push_back(m_style);
  m_text.quads.push_back(quad);
}

// A glyph adds one quad to the open word, but as many units as its decomposition has, with the
// same position and quad. A ligature that splits in two gives one glyph and two units, so the two
// counts of a word may differ.
void PageTextWriter::Add(const Glyph& glyph, const Style& style) {
  SetStyle(style);
  const bool stands_alone = (m_options & e_break_at_punctuation) && Uni::IsPunctuationChar(glyph.unit);
  if (stands_alone && !m_glyphs.empty()) EndWord();
  m_glyphs.push_back(glyph.quad);
  const unsigned groups = Uni::e_single_forms | (m_options & e_keep_ligatures ? 0u : unsigned{Uni::e_ligatures});
  const UStringRef letters = glyph.unit < 0x80 ? UStringRef(&glyph.unit, 1) : Uni::GetDecomposition(glyph.unit, groups);
  const std::u16string_view units(letters.data(), letters.size());
  // Hebrew and Arabic letters go in back to front, to match the visual order of the store, which
  // TextExtractor turns into logical order later.
  if (!units.empty() && units.back() >= 0x591 && units.back() <= 0x6FF) {  // in the order in which it is drawn
    for (size_t i = units.size(); i-- > 0;) Append(units[i], glyph.position, glyph.quad);
  } else {
    for (const char16_t unit : units) Append(unit, glyph.position, glyph.quad);
  }
  if (stands_alone) EndWord();
}

void PageTextWriter::EndWord(char16_t separator, int32_t position) {
  if (m_glyphs.empty()) {
    // If the last word was closed before EndLine, a blank stands behind it already. The line feed
    // takes its place, so that one separator follows a word; an empty line behind a finished one
    // finds a line feed there and changes nothing.
    if (separator != '\n' || m_text.units.empty() || m_text.units.back() != ' ') return;
    m_text.units.back() = separator;  // the space behind the last word
    m_text.positions.back() = position;
    return;
  }
  const Quad last = m_glyphs.back();
  std::vector<double>& out = m_text.lines;
  const size_t word = out.size();
  out.resize(word +
             (m_is_turned ? e_turned_word_size + 8 * m_glyphs.size() : e_simple_word_size + 2 * m_glyphs.size()));
  double* to = out.data() + word;
  const auto put = [&to](auto... numbers) { ((*to++ = static_cast<double>(numbers)), ...); };
  // The separator isn't among the counted units, as it is appended further down.
  put(m_glyphs.size(), m_word, m_text.units.size() - m_word);
  if (m_is_turned) {
    const Quad quad = Unite(m_glyphs);
    const Rect box = BoxOf(quad);
    put(box.x1, box.y1, box.x2, box.y2);
    to = Write(quad, to);
    for (const Quad& glyph : m_glyphs) to = Write(glyph, to);
  } else {
    double* const ends = to;
    double left = 1e300, right = -1e300;
    put(left, right);
    for (const Quad& glyph : m_glyphs) {
      const Rect box = BoxOf(glyph);
      left = std::min(left, box.x1);
      right = std::max(right, box.x2);
      put(box.x1, box.x2);
    }
    ends[0] = left;
    ends[1] = right;
  }
  m_glyphs.clear();
  Append(separator, position, last);
  m_word = m_text.units.size();
  ++m_text.word_count;
  ++m_text.lines[m_line + e_word_count];
}

// To be asked once the line feed is written: in "ab-\n" the hyphen is the last unit but one, and
// the b stands before it. A hyphen alone or behind another one doesn't count.
bool PageTextWriter::EndsWithHyphen() const {
  const std::u16string& units = m_text.units;
  if (units.size() < 3 || !IsHyphen(units[units.size() - 2])) return false;
  const char16_t before = units[units.size() - 3];
  return before != ' ' && before != '\n' && !IsHyphen(before);
}

void PageTextWriter::EndLine() {
  EndWord(u'\n', kBreakPosition);
  std::vector<double>& out = m_text.lines;
  if (out[m_line + e_word_count] == 0) {
    out.resize(m_line);
    return;
  }
  // Negated only now, since EndWord counts up from 0.
  if (m_is_turned) out[m_line + e_word_count] = -out[m_line + e_word_count];
  out[m_line + e_line_length] = static_cast<double>(out.size() - m_line);
  if (EndsWithHyphen()) out[m_line + e_line_flags] = kEndsWithHyphen;
  ++out[0];
}

}  // namespace qox::PDF::Text
