/*
 * Turns the dictionary of a TrueType font into tables of names, characters and glyphs by one-byte
 * code. The constructor settles the encoding first, then the characters, then the widths.
 * ProgramOpened() has TrueTypeGlyphs work out the glyph of each code and takes the names it found
 * into the encoding. The GBK variant reads codes and text through a CMap and has fixed widths.
 */
#include "pdf/font/TrueTypeFont.h"

#include "pdf/font/FontSubst.h"
#include "pdf/font/StandardFonts.h"
#include "pdf/font/TrueTypeGlyphs.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Fnt {

TrueTypeFont::TrueTypeFont(SDF::Obj& dictionary) : SimpleFont(dictionary) {
  m_standard_font = GetBase14IndexFromName(GetName());
  if (!m_descriptor) {
    if (m_standard_font == Font::e_null) m_standard_font = GetBase14Index(GetName());
    if (m_standard_font == Font::e_null) m_standard_font = FindNearestStandard(GetRequestByName(GetName()));
    TakeStandardMetrics(m_standard_font);
  }
  m_is_encoding_given = m_is_encoding_named = InitBaseEncoding();
  // Differences go in before GetProgram() is asked below: ProgramOpened() reads both m_encoding
  // and m_is_encoding_given.
  if (!m_is_encoding_named && IsEmbedded()) m_is_encoding_given = AddEncodingDifferences();
  if (m_is_encoding_named || !GetProgram()) {
    if (!m_is_encoding_named) {
      const bool says_nothing = !IsSymbolic() && !SDF::FindLive(&m_dictionary, SDF::N::Encoding);
      SetEncoding(says_nothing ? BaseEncoding::Standard : BaseEncoding::WinAnsi);
    }
    // These two replace even a named encoding when nothing is embedded.
    if (!IsEmbedded() && (m_standard_font == Font::e_symbol || m_standard_font == Font::e_zapf_dingbats))
      SetEncoding(GetBuiltInEncoding(m_standard_font));
    // Comes after each SetEncoding(), since the differences apply to the base that was chosen
    // last.
    if (AddEncodingDifferences()) m_is_encoding_given = true;
  }
  FillUnicode();
  m_is_complete = true;
  InitWidths();
}

// It was told that there is a program, and looks how codes lead to its glyphs.
void TrueTypeFont::ProgramOpened(const FontProgram& program) {
  // During the constructor the characters may not be filled yet, and the search for glyphs reads
  // them.
  if (!m_is_complete) FillUnicode();
  TrueTypeGlyphs glyphs(program, m_encoding, m_unicode);
  m_glyphs = glyphs.Find({.encoding = m_base_encoding,
                          .is_named = m_is_encoding_named,
                          .uses_own_codes = !m_is_encoding_given || IsSymbolic()});
  // Names from the document win; only codes that it left empty take one from the search.
  for (size_t code = 0; code < 256; ++code)
    if (!m_encoding[code] && glyphs.GetNames()[code]) m_encoding[code] = KeepName(glyphs.GetNames()[code]);
}

Font::Encoding TrueTypeFont::GetEncoding() const {
  GetProgram();  // which may bring more names
  return m_encoding;
}

bool TrueTypeFont::GetGlyphIndex(uint32_t code, uint32_t& glyph) const {
  glyph = 0;
  if (!GetProgram() || code >= 256) return false;
  glyph = m_glyphs[code];
  return true;
}

GBKTrueTypeFont::GBKTrueTypeFont(SDF::Obj& dictionary) : TrueTypeFont(dictionary) {
  try {
    m_characters = CMap::CreateFromName("GBK-EUC-UCS2");
  } catch (const CMap::CMapNotFoundExc&) {
  }
  // The mapping methods use m_characters without a check, so an identity map stands in for a
  // missing one.
  if (!m_characters) m_characters = std::make_shared<CMapIdentity>(true);
}

// Code 65 gives 500, the two-byte code 0xB0A1 gives 1000, control codes give 0.
double GBKTrueTypeFont::GetWidth(uint32_t code, const SubstGlyph*) const {
  if (code < 32 || code == 127) return 0;
  return code < 127 ? 500 : 1000;
}

int32_t GBKTrueTypeFont::MapToCID(StringRef text, uint32_t& code, uint32_t& cid) const {
  return m_characters->ReadCode(text, code, cid);
}

bool GBKTrueTypeFont::MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count, bool) const {
  return m_characters->MapToUnicode(code, units, count);
}

}  // namespace qox::PDF::Fnt
