// What stands in for a font without a program: the standard font that comes nearest to it.
#include <algorithm>
#include <array>
#include <string>

#include "pdf/font/FontImpl.h"
#include "pdf/font/StandardFonts.h"

namespace qox::PDF {
namespace {

// Finds the standard font nearest to a given font and answers for it with that font's widths and
// outlines. GetSubstitute settles the choice and keeps it in the font: first the font's own
// standard type, then the base-14 index of its name, then the guess that Looks makes from flags,
// weight and name. The width and path functions start from that choice and reach glyphs by name,
// which FindName supplies for a character.
constexpr double kUnknownWidth = 1000;

class Looks {
public:
  explicit Looks(const FontImpl& font) : m_font(font), m_name(font.GetName().ToStdString()) {
    std::transform(m_name.begin(), m_name.end(), m_name.begin(),
                   [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; });
  }

  Font::StandardType1Font FindNearest() const {
    const auto family = IsFixedPitch() ? Font::e_courier : HasSerifs() ? Font::e_times_roman : Font::e_helvetica;
    // Relies on the order of the enum: each family has regular, bold, italic and bold italic in a
    // row. Without flags, Georgia-BoldItalic gives e_times_roman + 1 + 2.
    return static_cast<Font::StandardType1Font>(family + (IsBold() ? 1 : 0) + (IsItalic() ? 2 : 0));
  }

private:
  bool HasAnyOf(std::initializer_list<const char*> words) const {
    return std::any_of(words.begin(), words.end(),
                       [&](const char* word) { return m_name.find(word) != std::string::npos; });
  }
  bool Is(FontFlag flag) const { return m_font.GetFlags() & flag; }

  bool IsFixedPitch() const { return Is(e_fixed_pitch) || HasAnyOf({"consolas", "mono", "courier", "typewriter"}); }
  bool HasSerifs() const {
    // The word "serif" counts only without "sans", so a name like Sans Serif stays with Helvetica
    // unless the flag is set.
    return Is(e_serif) || HasAnyOf({"times", "roman", "palatino", "georgia", "cambria"}) ||
           (HasAnyOf({"serif"}) && !HasAnyOf({"sans"}));
  }
  bool IsBold() const { return Is(e_force_bold) || m_font.GetWeight() > 600 || HasAnyOf({"bold"}); }
  bool IsItalic() const { return Is(e_italic) || HasAnyOf({"italic", "oblique"}); }

  const FontImpl& m_font;
  std::string m_name;
};

// The glyph that a name or a character has in the standard font; null when there is none.
const char* FindName(int font, char16_t unicode) {
  if (font == Font::e_symbol || font == Font::e_zapf_dingbats) {
    for (const char* name : Fnt::GetEncodingTable(Fnt::GetBuiltInEncoding(font)))
      if (name && (Fnt::FindUnicode(name) == unicode || Fnt::FindUnicodeOfDingbat(name) == unicode)) return name;
  }
  return Fnt::FindGlyphName(unicode);
}

}  // namespace

Font::StandardType1Font FontImpl::GetSubstitute() const {
  // Negative means not chosen yet. Two threads may both work out the choice, but they store the
  // same number and publish nothing else with it, so relaxed order is enough.
  int which = m_substitute.load(std::memory_order_relaxed);
  if (which < 0) {
    which = GetStandardType1FontType();
    if (which == Font::e_null) which = Fnt::GetBase14Index(GetName());
    if (which == Font::e_null) which = Looks(*this).FindNearest();
    m_substitute.store(which, std::memory_order_relaxed);
  }
  return static_cast<Font::StandardType1Font>(which);
}

double FontImpl::GetSubstGlyphWidth(const SubstGlyph& glyph) const {
  const char* name = glyph.is_glyph_index ? nullptr : FindName(GetSubstitute(), static_cast<char16_t>(glyph.value));
  return name ? Fnt::FindStandardWidth(GetSubstitute(), name).value_or(kUnknownWidth) : kUnknownWidth;
}

bool FontImpl::GetSubstGlyphPath(uint32_t code, const OutlineRequest& request, GlyphOutline& outline) const {
  const int font = GetSubstitute();
  const char* name = nullptr;
  if (request.subst) {
    if (!request.subst->is_glyph_index) name = FindName(font, static_cast<char16_t>(request.subst->value));
  } else if (IsSimple()) {
    name = code < 256 ? GetEncoding()[code] : nullptr;
    // The encoding may name a glyph that the standard font lacks. The code's Unicode value then
    // leads to another name; of several units only the first is drawn.
    if (name && !Fnt::Base14HasGlyph(name, font)) {
      std::array<char16_t, 4> units{};
      int32_t count = 0;
      name = MapToUnicode(code, units, count, false) ? FindName(font, units[0]) : nullptr;
    }
  }
  if (!name || !Fnt::GetBase14GlyphPath(font, name, GetWidth(code, request.subst), request.only_cubic, outline))
    return false;
  if (request.matrix) Fnt::TransformOutline(outline, *request.matrix);
  return true;
}

}  // namespace qox::PDF
