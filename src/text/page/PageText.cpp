#include "text/page/PageText.h"

#include <algorithm>
#include <cmath>

#include "base/text/PresentationForms.h"
#include "base/text/ScriptClass.h"

namespace qox::PDF::Text {
namespace {

void Write(std::vector<double>& out, const Quad& quad) {
  static_assert(sizeof(Quad) == 8 * sizeof(double));
  const auto* const numbers = reinterpret_cast<const double*>(quad.data());
  out.insert(out.end(), numbers, numbers + 8);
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
  structure.reset();
}

PageTextWriter::PageTextWriter(PageText& text, uint32_t options) : m_text(text), m_options(options) {
  text.lines.assign(1, 0);
}

void PageTextWriter::Reserve(size_t glyphs) {
  const size_t units = glyphs + glyphs / 4;
  m_text.units.reserve(units);
  m_text.positions.reserve(units);
  m_text.quads.reserve(units);
  m_text.style_of.reserve(units);
  m_text.lines.reserve(4 * units);
}

void PageTextWriter::BeginLine(const Quad& quad, bool is_turned) {
  m_is_turned = is_turned;
  m_line = m_text.lines.size();
  m_word = m_text.units.size();
  const Rect box = BoxOf(quad);
  m_text.lines.insert(m_text.lines.end(), {0, 0, static_cast<double>(m_flow), static_cast<double>(m_paragraph), 0,
                                           box.x1, box.y1, box.x2, box.y2});
  if (is_turned) Write(m_text.lines, quad);
}

void PageTextWriter::SetStyle(const Style& style) {
  const auto is_same = [&style](const Style& other) {
    return other.font == style.font && std::abs(other.size - style.size) < 0.01 && other.red == style.red &&
           other.green == style.green && other.blue == style.blue;
  };
  if (m_style < m_text.styles.size() && is_same(m_text.styles[m_style])) return;
  const auto known = std::find_if(m_text.styles.begin(), m_text.styles.end(), is_same);
  m_style = static_cast<uint32_t>(known - m_text.styles.begin());
  if (known == m_text.styles.end()) m_text.styles.push_back(style);
}

void PageTextWriter::Append(char16_t unit, int32_t position, const Quad& quad) {
  m_text.units.push_back(unit);
  m_text.positions.push_back(position);
  m_text.style_of.push_back(m_style);
  m_text.quads.push_back(quad);
}

void PageTextWriter::Add(const Glyph& glyph, const Style& style) {
  SetStyle(style);
  const bool stands_alone = (m_options & e_break_at_punctuation) && Uni::IsPunctuationChar(glyph.unit);
  if (stands_alone && !m_glyphs.empty()) EndWord();
  m_glyphs.push_back(glyph.quad);
  const unsigned groups = Uni::e_single_forms | (m_options & e_keep_ligatures ? 0u : unsigned{Uni::e_ligatures});
  const UStringRef letters = glyph.unit < 0x80 ? UStringRef(&glyph.unit, 1) : Uni::GetDecomposition(glyph.unit, groups);
  const std::u16string_view units(letters.data(), letters.size());
  if (!units.empty() && units.back() >= 0x591 && units.back() <= 0x6FF) {  // in the order in which it is drawn
    for (size_t i = units.size(); i-- > 0;) Append(units[i], glyph.position, glyph.quad);
  } else {
    for (const char16_t unit : units) Append(unit, glyph.position, glyph.quad);
  }
  if (stands_alone) EndWord();
}

void PageTextWriter::EndWord(char16_t separator, int32_t position) {
  if (m_glyphs.empty()) {
    if (separator != '\n' || m_text.units.empty() || m_text.units.back() != ' ') return;
    m_text.units.back() = separator;  // the space behind the last word
    m_text.positions.back() = position;
    return;
  }
  const Quad last = m_glyphs.back();
  std::vector<double>& out = m_text.lines;
  out.insert(out.end(), {static_cast<double>(m_glyphs.size()), static_cast<double>(m_word),
                         static_cast<double>(m_text.units.size() - m_word)});
  if (m_is_turned) {
    const Quad quad = Unite(m_glyphs);
    const Rect box = BoxOf(quad);
    out.insert(out.end(), {box.x1, box.y1, box.x2, box.y2});
    Write(out, quad);
    for (const Quad& glyph : m_glyphs) Write(out, glyph);
  } else {
    const size_t word = out.size();
    out.insert(out.end(), {1e300, -1e300});
    for (const Quad& glyph : m_glyphs) {
      const Rect box = BoxOf(glyph);
      out[word] = std::min(out[word], box.x1);
      out[word + 1] = std::max(out[word + 1], box.x2);
      out.insert(out.end(), {box.x1, box.x2});
    }
  }
  m_glyphs.clear();
  Append(separator, position, last);
  m_word = m_text.units.size();
  ++m_text.word_count;
  ++m_text.lines[m_line + e_word_count];
}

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
  if (m_is_turned) out[m_line + e_word_count] = -out[m_line + e_word_count];
  out[m_line + e_line_length] = static_cast<double>(out.size() - m_line);
  if (EndsWithHyphen()) out[m_line + e_line_flags] = kEndsWithHyphen;
  ++out[0];
}

}  // namespace qox::PDF::Text
