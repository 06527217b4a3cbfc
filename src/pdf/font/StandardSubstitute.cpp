// What stands in for a font without a program: the standard font that comes nearest to it, and installed fonts.
#include <cmath>

#include "base/core/Ascii.h"
#include "base/text/PresentationForms.h"
#include "base/text/Unicode.h"
#include "graphics/font/SymbolFonts.h"
#include "pdf/font/FontImpl.h"
#include "pdf/font/FontSubst.h"
#include "pdf/font/StandardFonts.h"

namespace qox::PDF {
namespace {

constexpr double kUnknownWidth = 1000;

// The glyph that a name or a character has in the standard font; null when there is none.
const char* FindName(int font, uint32_t character) {
  if (!character || character > 0xFFFF) return nullptr;
  const auto unicode = static_cast<char16_t>(character);
  if (font == Font::e_symbol || font == Font::e_zapf_dingbats) {
    for (const char* name : Fnt::GetEncodingTable(Fnt::GetBuiltInEncoding(font)))
      if (name && (Fnt::FindUnicode(name) == unicode || Fnt::FindUnicodeOfDingbat(name) == unicode)) return name;
  }
  return Fnt::FindGlyphName(unicode);
}

// Fonts of pictures at the codes of letters, such as Wingdings: the page of private characters that stands for the
// font. 0 for all others, and for the two standard ones, whose encodings tell their glyphs.
uint32_t FindSymbolPage(const FontImpl& font) {
  const auto standard = font.GetStandardType1FontType();
  if (!font.IsSimple() || standard == Font::e_symbol || standard == Font::e_zapf_dingbats) return 0;
  // The descriptor may have a name that only its writer knows.
  for (std::string family :
       {font.GetInstalledSubst().GetRequest().family, Fnt::GetRequestByName(font.GetName()).family}) {
    const size_t last = family.size() - 1;
    if (family.size() > 1 && IsDigit(family[last]) && family[last - 1] != ' ') family.insert(last, " ");
    const uint32_t page = FontSupport::GetSymbolPageOfFont(family);
    if (FontSupport::GetSymbolTable(FontSupport::TableOfSymbolPage(page))) return page;
  }
  return 0;
}

}  // namespace

Font::StandardType1Font Fnt::FindNearestStandard(const FontSupport::FontFaceInfo& wanted) {
  const bool is_bold = FontSupport::WeightOfCode(wanted.WeightCode()) > 600;
  const auto similar = StandardIndexForFamily(wanted.family, is_bold, wanted.IsItalic());
  if (similar != Font::e_null) return similar;
  const auto family = wanted.IsMonospace()                        ? Font::e_courier
                      : wanted.style_flags & FontSupport::e_serif ? Font::e_times_roman
                                                                  : Font::e_helvetica;
  return static_cast<Font::StandardType1Font>(family + (is_bold ? 1 : 0) + (wanted.IsItalic() ? 2 : 0));
}

Font::StandardType1Font FontImpl::GetSubstitute() const {
  int which = m_substitute.load(std::memory_order_relaxed);
  if (which < 0) {
    which = FindSymbolPage(*this) ? Font::e_zapf_dingbats : GetStandardType1FontType();
    if (which == Font::e_null) which = Fnt::GetBase14Index(GetName());
    if (which == Font::e_null) which = Fnt::FindNearestStandard(GetInstalledSubst().GetRequest());
    m_substitute.store(which, std::memory_order_relaxed);
  }
  return static_cast<Font::StandardType1Font>(which);
}

const Fnt::FontSubst& FontImpl::GetInstalledSubst() const {
  std::call_once(m_subst_once, [this] {
    m_subst =
        std::make_shared<Fnt::FontSubst>(Fnt::GetSubstRequest(*this), IsHorizontalMode(), Fnt::FindSubstFile(*this));
  });
  return *m_subst;
}

double FontImpl::GetSubstGlyphWidth(const SubstGlyph& glyph) const {
  const Fnt::FontSubst& installed = GetInstalledSubst();
  const char* name = glyph.is_glyph_index ? nullptr : FindName(GetSubstitute(), glyph.value);
  const auto width = name ? Fnt::FindStandardWidth(GetSubstitute(), name) : std::nullopt;
  if (width && !installed.GoesFirst()) return *width;
  const Fnt::FontSubst::Glyph* found = installed.GetGlyph(glyph);
  return found ? std::nearbyint(found->advance) : width.value_or(kUnknownWidth);
}

bool FontImpl::GetSubstGlyphPath(uint32_t code, const OutlineRequest& request, GlyphOutline& outline) const {
  const auto from_installed = [&] {
    const bool is_glyph_index = request.subst && request.subst->is_glyph_index;
    const SubstGlyph wanted = is_glyph_index ? *request.subst : SubstGlyph{FindSubstCharacter(code, request)};
    return wanted.value && GetInstalledSubst().GetGlyphPath(wanted, GetWidth(code, request.subst), outline);
  };
  const bool installed_first = GetInstalledSubst().GoesFirst();
  const bool is_found = installed_first ? from_installed() || GetStandardGlyphPath(code, request, outline)
                                        : GetStandardGlyphPath(code, request, outline) || from_installed();
  if (is_found && request.matrix) Fnt::TransformOutline(outline, *request.matrix);
  return is_found;
}

// What a substitute shall draw for the code; 0 when nobody knows.
uint32_t FontImpl::FindSubstCharacter(uint32_t code, const OutlineRequest& request) const {
  if (request.subst) return request.subst->is_glyph_index ? 0 : request.subst->value;
  if (GetType() == Font::e_CIDType0 || GetType() == Font::e_CIDType2) return 0;  // CIDs say nothing
  const uint32_t page = GetSubstitute() == Font::e_zapf_dingbats ? FindSymbolPage(*this) : 0;
  if (page) return GetInstalledSubst().ResolveSymbol(page | code);
  char16_t units[5];
  int32_t count = 0;
  if (!MapToUnicode(code, units, count, false) || !count) return 0;
  const char16_t ligature = count > 1 ? Uni::ComposeLigature(UStringRef(units, count)) : 0;
  const uint32_t character = ligature ? ligature : GetInstalledSubst().ResolveSymbol(units[0]);
  return m_flags & e_all_cap ? Uni::UpperCase(character) : character;
}

bool FontImpl::GetStandardGlyphPath(uint32_t code, const OutlineRequest& request, GlyphOutline& outline) const {
  const int font = GetSubstitute();
  const char* name = IsSimple() && !request.subst && code < 256 ? GetEncoding()[code] : nullptr;
  if (!name || !Fnt::Base14HasGlyph(name, font)) name = FindName(font, FindSubstCharacter(code, request));
  // The programs have a few letters of other scripts, too, but never all that a word needs.
  return name && Fnt::FindStandardWidth(font, name) &&
         Fnt::GetBase14GlyphPath(font, name, GetWidth(code, request.subst), request.only_cubic, outline);
}

}  // namespace qox::PDF
