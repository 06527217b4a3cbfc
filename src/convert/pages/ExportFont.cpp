/*
 * Collects the glyphs that an export uses and makes an OpenType font of them. Use gives a
 * character code its glyph on first sight: the text it stands for, a code of its own in the new
 * font, the letters to write in its place and the advance. MakeFile then turns all glyphs
 * collected so far into a file, in the same order, so it belongs after the last call of Use.
 * Outlines are read only at that point.
 */
#include "convert/pages/ExportFont.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "base/text/PresentationForms.h"
#include "base/text/Unicode.h"
#include "graphics/font/OpenTypeFontBuilder.h"

namespace qox::PDF {
namespace {

constexpr char16_t kUnknown = 0xFFFD;
constexpr char32_t kFirstPrivate = 0xE000, kEndOfPrivate = 0xF900, kPlane15 = 0xF0000;

// Viewers show these as they are: no blanks, no control characters, and no marks that they would move or join.
bool IsPlain(char32_t c, bool keeps_right_to_left) {
  if (c < 0xA1) return c > ' ' && c < 0x7F;
  const bool is_right_to_left = !keeps_right_to_left && ((c >= 0x590 && c <= 0x6FF) || (c >= 0x750 && c <= 0x77F) ||
                                                         (c >= 0xFB50 && c <= 0xFDFF) || (c >= 0xFE70 && c <= 0xFEFF));
  const bool is_moved = c == 0xAD || (c >= 0x483 && c <= 0x487) || c == 0xE33 || c == 0x2028 || c == 0x2029;
  return !is_right_to_left && !is_moved && (c < 0xD800 || c >= 0xE000) && c < kUnknown;
}

// Glyphs that reach far out of their em would not fit the numbers of the file.
uint32_t ChooseUnits(uint32_t units, double largest) {
  constexpr double kMost = 10000;
  if (largest <= kMost) return units;
  // Gives hundreds from 100 to 1000. With 1000 units and a largest coordinate of 25000,
  // floor(100000 / 25000) = 4 makes 400 units, which brings that coordinate down to 10000.
  return static_cast<uint32_t>(std::min(1000., std::max(1., std::floor(100. * units / largest)) * 100));
}

GlyphOutline GetOutline(const Font& font, uint32_t char_code) {
  GlyphOutline outline;
  try {
    if (!font.GetGlyphPath(char_code, outline)) outline.Clear();
    // One infinite or undefined number would spoil the largest coordinate, and with it the scale
    // of the whole font.
    if (std::ranges::any_of(outline.points, [](double v) { return !std::isfinite(v); })) outline.Clear();
  } catch (const Common::Exception&) {  // a damaged glyph is empty
    outline.Clear();
  }
  return outline;
}

}  // namespace

ExportFont::ExportFont(const Font& font, bool keeps_right_to_left)
    : m_font(font),
      m_units(font.GetType() == Font::e_Type3 ? 1000 : font.GetUnitsPerEm()),
      m_keeps_right_to_left(keeps_right_to_left),
      m_next_private(kFirstPrivate) {}

const ExportFont::Glyph& ExportFont::Use(uint32_t char_code) {
  const auto [entry, is_new] = m_glyphs.try_emplace(char_code);
  Glyph& glyph = entry->second;
  if (!is_new) return glyph;
  m_order.push_back(char_code);
  // Taken after the push, so the first glyph has 1. Index 0 is for the missing glyph, which
  // MakeFile adds before the others.
  glyph.index = static_cast<uint32_t>(m_order.size());
  glyph.text = FindText(char_code);
  glyph.code = ChooseCode(char_code, glyph.text);
  glyph.letters = ChooseLetters(glyph);
  // Widths are in thousandths of an em, except in Type 3 fonts, whose own matrix scales them.
  const double unit = m_font.GetType() == Font::e_Type3 ? m_font.GetType3FontMatrix().m_a : 0.001;
  // Whole units: with 2048 to the em, a width of 333 gives 681.98 and is cut to 681.
  glyph.advance = std::trunc(m_font.GetWidth(char_code) * unit * m_units) / m_units;  // as the file has it
  return glyph;
}

std::u16string ExportFont::FindText(uint32_t char_code) const {
  char16_t units[10];
  int32_t count = 0;
  m_font.MapToUnicode(char_code, units, count);
  // The count is clamped to the size of the buffer, whatever the font reports.
  std::u16string text(units, static_cast<size_t>(std::clamp(count, 0, 10)));
  const auto is_control = [](char16_t c) { return c < ' ' || c == 0xFFFE || c == 0xFFFF; };
  if (text.empty() || std::ranges::any_of(text, is_control)) return {kUnknown};
  // Damaged fonts name halves of surrogate pairs, which no markup may have.
  if (std::ranges::any_of(text, [](char16_t c) { return c >> 11 == 0xD800 >> 11; }))
    text = Uni::ToUTF16Native(UString(text).ConvertToUtf8());
  return text;
}

// A glyph keeps its natural character if that is plain, or a blank that draws nothing, and no
// earlier glyph has taken it. Two glyphs for "a" thus get different codes: the first one "a", the
// second one a private code. The set is touched last in the condition, so a refused character
// isn't marked as taken.
char32_t ExportFont::ChooseCode(uint32_t char_code, std::u16string_view text) {
  const char32_t own = text.size() == 1 ? text[0] : Uni::ComposeLigature({text.data(), text.size()});
  const bool is_blank = (own == ' ' || own == 0xA0) && !m_font.IsVisible(char_code);
  if ((IsPlain(own, m_keeps_right_to_left) || is_blank) && m_codes.insert(own).second) return own;
  while (m_codes.contains(m_next_private)) ++m_next_private;
  if (m_next_private == kEndOfPrivate) m_next_private = kPlane15;
  m_codes.insert(m_next_private);
  return m_next_private++;
}

// Without joiners, the letters would become a ligature where the page has them one by one, too.
std::u32string ExportFont::ChooseLetters(const Glyph& glyph) {
  constexpr char32_t kJoiner = 0x200D;
  constexpr size_t kMostLigatures = 1000;
  const std::u32string own(1, glyph.code);
  const bool is_private = glyph.code >= kFirstPrivate && (glyph.code < kEndOfPrivate || glyph.code >= kPlane15);
  if (!is_private || glyph.text.size() < 2 || m_ligatures.size() == kMostLigatures) return own;
  std::u32string letters;
  for (const char16_t letter : glyph.text) {
    if (!IsPlain(letter, m_keeps_right_to_left)) return own;
    if (!letters.empty()) letters += kJoiner;
    letters += letter;
  }
  return m_ligatures.insert(letters).second ? letters : own;
}

std::string ExportFont::MakeFile(const std::string& family, const FontFileSettings& settings) const {
  double largest = 0;
  std::vector<GlyphOutline> outlines;
  // All outlines are needed first, since the largest coordinate decides the units that every glyph
  // is written in.
  for (const uint32_t char_code : m_order) {
    outlines.push_back(GetOutline(m_font, char_code));
    for (const double v : outlines.back().points) largest = std::max(largest, std::abs(v));
  }
  Fnt::OpenTypeFontBuilder builder;
  builder.source_units_per_em = m_units;
  builder.units_per_em = ChooseUnits(m_units, largest);
  builder.max_operators = settings.max_operators;
  builder.ascent = settings.ascent * builder.units_per_em;
  builder.descent = settings.descent * builder.units_per_em;
  constexpr double kMissingAdvance = 0.8;  // in ems
  builder.AddGlyph(Fnt::OpenTypeFontBuilder::kNoCode, kMissingAdvance * builder.units_per_em, {});
  for (size_t i = 0; i < m_order.size(); ++i) {
    const Glyph& glyph = m_glyphs.at(m_order[i]);
    // Rounding makes up for the division in Use: 0.333 * 1000 may come out slightly below 333.
    builder.AddGlyph(glyph.code, std::round(glyph.advance * builder.units_per_em), outlines[i]);
    // The ligature names no glyph, so it has to follow the one it belongs to.
    if (settings.has_ligatures && glyph.letters.size() > 1) builder.AddLigature(glyph.letters);
  }
  return builder.Create(family + "-Regular", family);
}

}  // namespace qox::PDF
