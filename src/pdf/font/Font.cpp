/*
 * Turns a font dictionary into a handle and passes questions on to the FontImpl behind it. A new
 * handle first looks for an implementation that is cached for the dictionary; failing that,
 * GetTypeFromObj picks the kind and CreateFromObj makes the matching class. The questions then go
 * through GetImpl, which raises an error for an empty handle. Some are for the implementation
 * itself, others for its carrier or the carrier's font program, which may be missing.
 */
#include "pdf/font/Font.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "pdf/font/FontImpl.h"
#include "pdf/font/LumosaResources.h"
#include "pdf/font/StandardFonts.h"
#include "pdf/font/TrueTypeFont.h"
#include "pdf/font/Type0Font.h"
#include "pdf/font/Type1Font.h"
#include "pdf/font/Type3Font.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

using SDF::N;

// Chinese names of fonts, in the bytes of GBK
bool HasGBKName(const SDF::Obj& dictionary) {
  const SDF::Obj* name = SDF::FindName(&dictionary, N::BaseFont);
  constexpr const char* kNames[] = {"\xB7\xC2\xCB\xCE", "\xD0\xC2\xCB\xCE", "\xBF\xAC\xCC\xE5", "\xBA\xDA\xCC\xE5",
                                    "\xCB\xCE\xCC\xE5"};
  // Compares only the beginning, so a name with a style behind it, such as a comma and Bold,
  // matches too.
  return name && std::any_of(std::begin(kNames), std::end(kNames),
                             [&](const char* start) { return StringRef(name->GetName()).StartsWith(start); });
}

}  // namespace

// A missing or unknown subtype falls through the comparisons to e_Type1, so a damaged dictionary
// still gets a type.
Font::Type Font::GetTypeFromObj(const SDF::Obj& dictionary) {
  const SDF::Obj* name = SDF::FindName(&dictionary, N::Subtype);
  const StringRef subtype = name ? name->GetName() : "";
  // One of the GBK names counts only while the descriptor has no FontFile2: with an embedded
  // TrueType program the font is an ordinary e_TrueType.
  if (subtype == "TrueType" || subtype == "OpenType")
    return HasGBKName(dictionary) && !dictionary.FindObjWithPath("FontDescriptor/FontFile2") ? e_GBKTrueType
                                                                                             : e_TrueType;
  if (subtype == "Type0") return e_Type0;
  if (subtype == "Type3") return e_Type3;
  if (subtype == "MMType1") return e_MMType1;
  if (subtype == "CIDFontType0") return e_CIDType0;
  if (subtype == "CIDFontType2") return e_CIDType2;
  return e_Type1;
}

// Type 1 and MMType1 both end in the default case. Type1Font and CIDFont get the type as well,
// because each serves two.
std::unique_ptr<FontImpl> FontImpl::CreateFromObj(SDF::Obj& dictionary) {
  switch (const Font::Type type = Font::GetTypeFromObj(dictionary)) {
    case Font::e_TrueType:
      return std::make_unique<Fnt::TrueTypeFont>(dictionary);
    case Font::e_GBKTrueType:
      return std::make_unique<Fnt::GBKTrueTypeFont>(dictionary);
    case Font::e_Type3:
      return std::make_unique<Fnt::Type3Font>(dictionary);
    case Font::e_Type0:
      return std::make_unique<Fnt::Type0Font>(dictionary);
    case Font::e_CIDType0:
    case Font::e_CIDType2:
      return std::make_unique<Fnt::CIDFont>(dictionary, type);
    default:
      return std::make_unique<Fnt::Type1Font>(dictionary, type);
  }
}

Font::Font(SDF::Obj* dictionary) {
  if (!dictionary) return;
  // Looking in the cache before making anything is what lets the handles of one dictionary share
  // an implementation and what it has already worked out.
  m_ref.FindCached(dictionary);
  if (!m_ref) m_ref.AttachCached(FontImpl::CreateFromObj(*dictionary));
  // The static type of a cached resource doesn't tell that it is a FontImpl. This check lets
  // GetImpl do with a static_cast afterwards.
  const auto* v = dynamic_cast<FontImpl*>(m_ref.get());
  QOX_REQUIRE_AS("v", v, "Bad font");
}

// Catches the library's own exceptions only; others, such as std::bad_alloc, still reach the
// caller. A failure looks the same as a null dictionary: an empty handle, to be tested before it
// is asked more.
Font Font::TryToRead(SDF::Obj* dictionary) {
  try {
    return Font(dictionary);
  } catch (const Common::Exception&) {
    return {};
  }
}

Font Font::Create(SDF::Document& doc, StandardType1Font which, bool embed) {
  // e_null is the first value that is no font, so the check must come before GetBase14Font gets
  // the value.
  QOX_REQUIRE(which >= 0 && which < e_null, "Not a base14 font");
  const char* name = Fnt::GetBase14Font(which).name;
  // With `embed`, a ready font dictionary is imported from the resources by its name. Without it
  // the dictionary stays bare, with no widths or descriptor, which PDF allows for the standard
  // fonts.
  if (embed) return Font(SDF::ImportObj(doc, Resource::GetFontDict(name), true));
  SDF::Obj* font = doc.CreateIndirectDict();
  font->PutName(N::Type, N::Font);
  font->PutName(N::Subtype, N::Type1);
  font->PutName(N::BaseFont, name);
  // Symbol and ZapfDingbats have encodings of their own; WinAnsiEncoding would name letters that
  // they don't have.
  if (which != e_symbol && which != e_zapf_dingbats) font->PutName(N::Encoding, N::WinAnsiEncoding);
  return Font(font);
}

FontImpl& Font::GetImpl() const {
  SDF::SharedResource* mp_impl = m_ref.get();
  QOX_REQUIRE_AS("mp_impl", mp_impl, "Bad font");
  return static_cast<FontImpl&>(*mp_impl);
}

Font::Type Font::GetType() const { return GetImpl().GetType(); }
bool Font::IsSimple() const { return GetImpl().IsSimple(); }
SDF::Obj* Font::GetDescriptor() const { return GetImpl().GetCarrier().GetDescriptor(); }
StringRef Font::GetName() const { return GetImpl().GetName(); }
StringRef Font::GetFamilyName() const { return GetImpl().GetCarrier().GetFamilyName(); }
Font::StandardType1Font Font::GetStandardType1FontType() const { return GetImpl().GetStandardType1FontType(); }
Font::Encoding Font::GetEncoding() const { return GetImpl().GetEncoding(); }

// The flag questions mask one bit out of the carrier's flags, and a non-zero result turns into
// true.
bool Font::IsFixedWidth() const { return GetImpl().GetCarrier().GetFlags() & e_fixed_pitch; }
bool Font::IsSerif() const { return GetImpl().GetCarrier().GetFlags() & e_serif; }
bool Font::IsSymbolic() const { return GetImpl().GetCarrier().IsSymbolic(); }
bool Font::IsItalic() const { return GetImpl().GetCarrier().GetFlags() & e_italic; }
bool Font::IsAllCap() const { return GetImpl().GetCarrier().GetFlags() & e_all_cap; }
bool Font::IsForceBold() const { return GetImpl().GetCarrier().GetFlags() & e_force_bold; }
bool Font::IsSubsetted() const {
  const StringRef name = GetName();  // ABCDEF+Name
  // Six characters, a plus sign and at least one more: ABCDEF+A, with eight, is the shortest that
  // passes. Whether the six are capital letters isn't looked at.
  return name.size() >= 8 && name.FindChar('+') == 6;
}
bool Font::IsHorizontalMode() const { return GetImpl().IsHorizontalMode(); }

int32_t Font::MapToCID(StringRef text, uint32_t& code, uint32_t& cid) const {
  return GetImpl().MapToCID(text, code, cid);
}
uint32_t Font::MapToCID(uint32_t code) const { return GetImpl().MapToCID(code); }
bool Font::MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count, bool use_to_unicode) const {
  return GetImpl().MapToUnicode(code, units, count, use_to_unicode);
}
bool Font::MapToCharcode(char16_t unit, uint32_t& code) const { return GetImpl().MapToCharcode(unit, code); }
bool Font::CanMapToByteEncoding(std::u16string_view text) const { return GetImpl().CanMapToByteEncoding(text, true); }
bool Font::CanMapText(std::u16string_view text) const {
  // Without an encoding the letters of codes are a guess, which /ToUnicode may refute: subsets often number theirs.
  const bool is_guess = !GetSDFObj()->FindObj(N::Encoding);
  return std::all_of(text.begin(), text.end(), [&](char16_t unit) {
    uint32_t code = 0, glyph = 0;
    // Glyph 0 is what fonts show for a missing character, so it is accepted for the space alone.
    if (!MapToCharcode(unit, code) || !GetGlyphIndex(code, glyph) || (glyph == 0 && unit != u' ')) return false;
    char16_t shown = 0;
    int32_t count = 0;
    // For a guess the way back must agree: if the code found for A is shown as another letter, or
    // MapToUnicode itself only guesses, the text is refused.
    return !is_guess || (MapToUnicode(code, {&shown, 1}, count) && count == 1 && shown == unit);
  });
}
bool Font::GetGlyphIndex(uint32_t code, uint32_t& glyph) const { return GetImpl().GetGlyphIndex(code, glyph); }
std::vector<uint32_t> Font::GetCharCodes() const {
  const Fnt::FontProgram* program = GetImpl().GetCarrier().GetProgram();
  return program ? program->GetCharCodes() : std::vector<uint32_t>();
}
bool Font::IsVisible(uint32_t code) const {
  GlyphOutline outline;
  // The type is asked first because GetGlyphPath raises an error for Type 3 fonts, which count as
  // visible throughout. Elsewhere an outline of two commands or fewer, such as an empty one,
  // counts as invisible.
  return GetType() == e_Type3 || (GetGlyphPath(code, outline) && outline.codes.size() > 2);
}

double Font::GetWidth(uint32_t code) const { return GetImpl().GetWidth(code); }
double Font::GetMaxWidth() const { return GetImpl().GetMaxWidth(); }
double Font::GetMissingWidth() const { return GetImpl().GetMissingWidth(); }
double Font::GetVerticalAdvance(uint32_t code, double& x, double& y) const {
  return GetImpl().GetVerticalAdvance(code, x, y);
}
double Font::GetAscent() const { return GetImpl().GetCarrier().GetAscent(); }
double Font::GetDescent() const { return GetImpl().GetCarrier().GetDescent(); }
Rect Font::GetBBox() const { return GetImpl().GetCarrier().GetBBox(); }
Rect Font::GetBBoxForSelection() const { return GetImpl().GetCarrier().GetBBoxForSelection(); }
uint32_t Font::GetUnitsPerEm() const { return GetImpl().GetUnitsPerEm(); }
double Font::GetBuiltInWidth(uint32_t code) const { return GetImpl().GetBuiltInWidth(code); }
double Font::GetGIDHorzAdvance(uint32_t glyph) const { return GetImpl().GetCarrier().GetGIDHorzAdvance(glyph); }
double Font::GetGIDVertAdvance(uint32_t glyph) const { return GetImpl().GetCarrier().GetGIDVertAdvance(glyph); }
double Font::GetGIDDescender(uint32_t glyph) const { return GetImpl().GetCarrier().GetGIDDescender(glyph); }

bool Font::GetGlyphPath(uint32_t code, GlyphOutline& outline, bool only_cubic, const Matrix2D* matrix,
                        uint32_t* glyph) const {
  return GetImpl().GetGlyphPath(code, {.only_cubic = only_cubic, .matrix = matrix}, outline, glyph);
}

bool Font::IsEmbedded() const { return GetImpl().IsEmbedded(); }
StringRef Font::GetEmbeddedFontName() const { return GetImpl().GetEmbeddedFontName(); }
SDF::Obj* Font::GetEmbeddedFont() const { return GetImpl().GetEmbeddedFont(); }
int32_t Font::GetEmbeddedFontBufSize() const { return GetImpl().GetEmbeddedFontBufSize(); }
bool Font::IsCFF() const { return GetImpl().IsCFF(); }
CharmapInfo Font::GetCmapInfo() const {
  const Fnt::FontProgram* program = GetImpl().GetCarrier().GetProgram();
  return program ? program->GetCharmapInfo() : CharmapInfo();
}
bool Font::ValidateGlyphOutlines(uint32_t code) const {
  QOX_REQUIRE(GetType() != e_Type3, "ValidateGlyphOutlines() can't be applied to Type3 font.");
  const Fnt::FontProgram* program = GetImpl().GetCarrier().GetProgram();
  uint32_t glyph = 0;
  // The order matters: GetGlyphIndex must have written `glyph` before the program looks at its
  // outline. A missing program or glyph gives false.
  return program && GetGlyphIndex(code, glyph) && program->HasValidOutline(glyph);
}

Matrix2D Font::GetType3FontMatrix() const { return GetImpl().GetType3FontMatrix(); }
SDF::Obj* Font::GetType3GlyphStream(uint32_t code) const { return GetImpl().GetType3GlyphStream(code); }
Rect Font::KeepType3GlyphsBox(const std::function<Rect()>& measure) const {
  return GetImpl().KeepType3GlyphsBox(measure);
}
Font Font::GetDescendant() const { return GetImpl().GetDescendant(); }

}  // namespace qox::PDF
