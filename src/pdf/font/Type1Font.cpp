/*
 * Sets up the code tables of a simple font in the constructor and finds glyphs by name later. The
 * constructor takes metrics, then the encoding, then /Differences, and derives text and widths
 * from the result. The first glyph lookup turns the 256 encoded names into glyph numbers, which
 * the font keeps. So the encoding must be complete before that lookup, and later changes to it
 * would not be seen.
 */
#include "pdf/font/Type1Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>

#include "base/core/Exception.h"
#include "pdf/font/FontSubst.h"
#include "pdf/font/StandardFonts.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Fnt {

using SDF::N;

// One of the four Adobe encodings is taken first. Without one, the first charmap with a known
// encoding does, which may be a Unicode one. The face keeps the selection after the call.
bool SelectBuiltInCharmap(FT_Face face) {
  const auto first = face->charmaps, last = face->charmaps + face->num_charmaps;
  auto found = std::find_if(first, last, [](FT_CharMap map) {
    return map->encoding == FT_ENCODING_ADOBE_CUSTOM || map->encoding == FT_ENCODING_ADOBE_STANDARD ||
           map->encoding == FT_ENCODING_ADOBE_EXPERT || map->encoding == FT_ENCODING_ADOBE_LATIN_1;
  });
  if (found == last)
    found = std::find_if(first, last, [](FT_CharMap map) { return map->encoding != FT_ENCODING_NONE; });
  return found != last && !FT_Set_Charmap(face, *found);
}

Type1Font::Type1Font(SDF::Obj& dictionary, Font::Type type) : SimpleFont(dictionary), m_type(type) {
  m_standard_font = GetBase14IndexFromName(GetName());
  // Without a descriptor nothing tells the metrics, so those of a standard font fill in, the
  // nearest one when the name is not standard.
  if (!m_descriptor) {
    const bool has_standard_name = m_standard_font != Font::e_null;
    TakeStandardMetrics(has_standard_name ? m_standard_font : FindNearestStandard(GetRequestByName(GetName())));
  }
  // TakeEncodingOfProgram() says true for any program, so the fallback is for fonts without one.
  if (!InitBaseEncoding() && !TakeEncodingOfProgram())
    SetEncoding(m_standard_font == Font::e_null ? BaseEncoding::Standard : GetBuiltInEncoding(m_standard_font));
  // This replaces even an encoding from the dictionary, and must come before the differences,
  // which still apply on top.
  if (!IsEmbedded() && (m_standard_font == Font::e_symbol || m_standard_font == Font::e_zapf_dingbats))
    SetEncoding(GetBuiltInEncoding(m_standard_font));
  AddEncodingDifferences();
  FillUnicode();
  InitWidths();
}

bool Type1Font::TakeEncodingOfProgram() {
  const FontProgram* program = GetProgram();
  if (!program) return false;
  program->WithFace([&](FT_Face face) {
    if (!SelectBuiltInCharmap(face) || !FT_HAS_GLYPH_NAMES(face)) return;
    FT_UInt glyph = 0;
    // FreeType sets glyph to zero behind the last character, which ends the loop. Codes come in
    // rising order, so the first one above 255 can end it too.
    for (FT_ULong code = FT_Get_First_Char(face, &glyph); glyph && code < 256;
         code = FT_Get_Next_Char(face, code, &glyph)) {
      char name[64];
      if (glyph < program->GetGlyphCount() && !FT_Get_Glyph_Name(face, glyph, name, sizeof name) && name[0])
        m_encoding[code] = KeepName(name);
    }
  });
  return true;
}

bool Type1Font::IsCFF() const {
  const SDF::Obj* program = SDF::FindLive(m_descriptor, N::FontFile3);
  return SDF::HasName(program, N::Subtype, "Type1C") || SDF::HasName(program, N::Subtype, "CIDFontType0C");
}

// The glyphs of Asian programs have numbers in place of names.
void Type1Font::FindGlyphsByCharacter(FT_FaceRec_* face) const {
  // The charmap is put back because the face belongs to the program, whose other users may rely on
  // the selection.
  const FT_CharMap before = face->charmap;
  if (!FT_Select_Charmap(face, FT_ENCODING_UNICODE)) {
    for (size_t code = 0; code < 256; ++code)
      if (m_unicode[code]) m_glyphs[code] = FT_Get_Char_Index(face, m_unicode[code]);
  }
  face->charmap = before;
}

bool Type1Font::GetGlyphIndex(uint32_t char_code, uint32_t& glyph) const {
  glyph = 0;
  const FontProgram* program = GetProgram();
  if (!program) return false;
  QOX_REQUIRE_AS("char_code < 256", char_code < 256, "Invalid charcode");
  // Threads that come during the first lookup wait until the table is full. A code without a name,
  // or whose glyph is not found, has glyph 0.
  std::call_once(m_glyphs_once, [&] {
    for (size_t code = 0; code < 256; ++code)
      if (m_encoding[code]) m_glyphs[code] = program->GetGlyphByName(m_encoding[code]);
    program->WithFace([&](FT_Face face) {
      if (!FT_HAS_GLYPH_NAMES(face)) FindGlyphsByCharacter(face);
    });
  });
  glyph = m_glyphs[char_code];
  return true;
}

}  // namespace qox::PDF::Fnt
