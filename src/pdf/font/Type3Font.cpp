/*
 * Builds a simple font whose glyphs are content streams. The constructor completes the encoding,
 * derives text and widths from it, and then finds the stream that /CharProcs has for each encoded
 * name. Glyph requests read that table only. The box around the glyphs is measured on demand by a
 * function of the caller and then kept.
 */
#include "pdf/font/Type3Font.h"

#include "base/core/Exception.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/RectArray.h"

namespace qox::PDF::Fnt {

using SDF::N;

Type3Font::Type3Font(SDF::Obj& dictionary) : SimpleFont(dictionary) {
  const SDF::Obj& procedures = *dictionary.Get(N::CharProcs).Value();
  InitBaseEncoding();
  AddEncodingDifferences();
  FillUnicode();
  InitWidths();
  if (SDF::Obj* box = SDF::FindArray(&dictionary, N::FontBBox)) {
    m_bbox = SDF::RectArray(box);
    m_bbox.Normalize();
  }
  // This needs the names from the encoding steps above. Codes without a name keep a null pointer.
  for (size_t code = 0; code < 256; ++code)
    if (m_encoding[code]) m_procedures[code] = SDF::FindLive(&procedures, m_encoding[code]);
}

StringRef Type3Font::GetName() const {
  const SDF::Obj* name = SDF::FindName(&m_dictionary, N::Name);
  return name ? name->GetName() : "";
}

// A glyph that tells nothing about its character: most such fonts have the codes of plain text.
bool Type3Font::MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count, bool use_to_unicode) const {
  if (units.empty()) return false;
  if (SimpleFont::MapToUnicode(code, units, count, use_to_unicode)) return true;
  // The subtraction wraps and the cast keeps 16 bits: 0x100 becomes 0xE100, in Unicode's private
  // use area. The result stays false, as this is a guess. Codes below 32 get no guess.
  if (code >= 256) units[0] = static_cast<char16_t>(code - 0x2000);
  if (code >= 32 && code < 256) units[0] = static_cast<char16_t>(code);
  return false;
}

Matrix2D Type3Font::GetType3FontMatrix() const {
  // The entry is read anew at each call and must hold six numbers.
  const SDF::Obj& numbers = *m_dictionary.Get(N::FontMatrix).Value();
  const auto at = [&](size_t i) { return numbers.GetAt(i)->GetNumber(); };
  return {at(0), at(1), at(2), at(3), at(4), at(5)};
}

SDF::Obj* Type3Font::GetType3GlyphStream(uint32_t char_code) const {
  QOX_REQUIRE_AS("char_code < 256", char_code < 256, "Invalid charcode");
  return m_procedures[char_code];
}

Rect Type3Font::KeepType3GlyphsBox(const std::function<Rect()>& measure) const {
  // Only the first caller's function runs, and later ones are ignored. When it throws, nothing is
  // kept and the next call tries again.
  std::call_once(m_measured_once, [&] { m_glyphs_box = measure(); });
  return m_glyphs_box;
}

uint32_t Type3Font::GetUnitsPerEm() const { QOX_FAIL("GetUnitsPerEm() can't be applied to Type3 font."); }
bool Type3Font::GetGlyphPath(uint32_t, const OutlineRequest&, GlyphOutline&, uint32_t*) const {
  QOX_FAIL("GetGlyphPath() can't be applied to Type3 font.");
}
SDF::Obj* Type3Font::GetEmbeddedFont() const { QOX_FAIL("GetEmbeddedFont() can't be applied to Type3 font."); }
int32_t Type3Font::GetEmbeddedFontBufSize() const {
  QOX_FAIL("GetEmbeddedFontBufSize() can't be applied to Type3 font.");
}

}  // namespace qox::PDF::Fnt
