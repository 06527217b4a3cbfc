/*
 * Finds a glyph for each of the 256 codes of a simple TrueType font. Find() selects one character
 * map, and with it a mode: codes are looked up as they are, through Unicode characters or through
 * Macintosh codes. Names of glyphs then fill what is still 0. The steps share m_glyphs and
 * m_names, and the lookups go by the map that SelectCharmap() left selected in the face, so it has
 * to run first.
 */
#include "pdf/font/TrueTypeGlyphs.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <charconv>

namespace qox::PDF::Fnt {

// The first usable map of each kind
struct TrueTypeGlyphs::Charmaps {
  FT_CharMap windows_unicode = nullptr, symbol = nullptr, macintosh = nullptr, unicode = nullptr, old_unicode = nullptr;

  explicit Charmaps(FT_Face face) {
    for (int i = 0; i < face->num_charmaps; ++i) {
      FT_CharMap map = face->charmaps[i];
      FT_CharMap* kind = FindKind(map->platform_id, map->encoding_id);
      if (kind && !*kind && IsUsable(face, map)) *kind = map;
    }
  }

private:
  // Platform 3 with encoding 1 is Windows Unicode and with 0 symbol; platform 1 with 0 is
  // Macintosh Roman. Other pairs of these platforms, such as 3 with 10, give null and are passed
  // over.
  FT_CharMap* FindKind(int platform, int encoding) {
    if (platform == 3) return encoding == 1 ? &windows_unicode : encoding == 0 ? &symbol : nullptr;
    if (platform == 1) return encoding == 0 ? &macintosh : nullptr;
    if (platform == 0) return encoding == 0 ? &old_unicode : &unicode;
    return nullptr;
  }

  // A map counts when code 0 or else its first character leads to a glyph that exists. An empty
  // map gives glyph 0 and is refused. The test changes the selected map of the face, so
  // SelectCharmap() has to set its choice afterwards.
  static bool IsUsable(FT_Face face, FT_CharMap map) {
    if (FT_Set_Charmap(face, map)) return false;
    FT_UInt glyph = FT_Get_Char_Index(face, 0);
    if (!glyph) FT_Get_First_Char(face, &glyph);
    return glyph && glyph < static_cast<FT_ULong>(face->num_glyphs);
  }
};

TrueTypeGlyphs::Glyphs TrueTypeGlyphs::Find(const TrueTypeCodes& codes) {
  m_program.WithFace([&](FT_Face face) {
    const Mode mode = SelectCharmap(face, codes);
    if (mode == Mode::Macintosh) FindByMacintoshCodes(face, codes.is_named);
    if (mode == Mode::Unicode) FindByUnicode(face);
    if (mode == Mode::Direct) FindByCodes(face);
    // Runs after every mode and touches only codes whose glyph is still 0. Without a character map
    // GetGlyph() gives 0 for each code, and names are the only way left.
    FindByNames(face);
  });
  return m_glyphs;
}

TrueTypeGlyphs::Mode TrueTypeGlyphs::SelectCharmap(FT_Face face, const TrueTypeCodes& codes) {
  const Charmaps maps(face);
  FT_CharMap chosen = nullptr;
  Mode mode = Mode::Direct;
  // The first map that exists is kept and later calls do nothing, so the order of the calls below
  // is the order of preference.
  const auto take = [&](FT_CharMap map, Mode its_mode) {
    if (!map || chosen) return;
    chosen = map;
    mode = its_mode;
  };
  if (codes.uses_own_codes) {
    take(maps.symbol, Mode::Direct);
    take(maps.unicode ? maps.unicode : maps.old_unicode, Mode::Unicode);
    // Macintosh maps often hold other codes than those of the Macintosh.
    if (codes.is_named && codes.encoding != BaseEncoding::MacRoman) take(maps.windows_unicode, Mode::Unicode);
    take(maps.macintosh, Mode::Macintosh);
    take(maps.windows_unicode, Mode::Unicode);
    // Here even a map that is of no known kind, or that failed IsUsable(), is tried with the plain
    // codes.
    take(face->num_charmaps > 0 ? face->charmaps[0] : nullptr, Mode::Direct);
  } else {
    if (codes.encoding == BaseEncoding::MacRoman) take(maps.macintosh, Mode::Macintosh);
    take(maps.windows_unicode, Mode::Unicode);
    take(maps.unicode, Mode::Unicode);
    take(maps.macintosh, Mode::Macintosh);
  }
  m_has_charmap = chosen && !FT_Set_Charmap(face, chosen);
  m_is_symbol_map = chosen && chosen == maps.symbol;
  return mode;
}

uint32_t TrueTypeGlyphs::GetGlyph(FT_Face face, uint32_t code) const {
  const uint32_t glyph = m_has_charmap ? FT_Get_Char_Index(face, code) : 0;
  // A character map can point past the last glyph; such a number counts as missing, which is 0.
  return glyph < m_program.GetGlyphCount() ? glyph : 0;
}

// Symbol fonts have their codes on a page of private characters.
uint32_t TrueTypeGlyphs::GetGlyphWithFallbacks(FT_Face face, uint32_t code) const {
  // Code 0x41 is tried as 0x41, 0xF041, 0xF141 and 0xF241, and the first glyph other than 0 wins.
  for (const uint32_t page : {0x0000u, 0xF000u, 0xF100u, 0xF200u})
    if (const uint32_t glyph = GetGlyph(face, code + page)) return glyph;
  constexpr uint32_t kMidlineEllipsis = 0x22EF, kEllipsis = 0x2026;
  return code == kMidlineEllipsis ? GetGlyph(face, kEllipsis) : 0;
}

uint32_t TrueTypeGlyphs::GetGlyphOfName(FT_Face face, const char* name) {
  if (!FT_HAS_GLYPH_NAMES(face)) return 0;
  // The table is filled on the first question and used for the following codes. When several
  // glyphs have the same name, emplace() keeps the lowest number.
  if (m_glyphs_by_name.empty()) {
    char its_name[256];
    for (uint32_t glyph = 0; glyph < m_program.GetGlyphCount(); ++glyph)
      if (!FT_Get_Glyph_Name(face, glyph, its_name, sizeof its_name)) m_glyphs_by_name.emplace(its_name, glyph);
  }
  const auto found = m_glyphs_by_name.find(name);
  return found == m_glyphs_by_name.end() ? 0 : found->second;
}

// Programs that make subsets like to name glyphs by their numbers: g5167.
uint32_t TrueTypeGlyphs::GetNumberedGlyph(std::string_view name) const {
  uint32_t glyph = 0;
  // The digits must reach the end of the name: g12a gives 0. A number too large for 32 bits leaves
  // glyph at 0 as well.
  if (!name.starts_with('g') || std::from_chars(name.data() + 1, name.end(), glyph).ptr != name.end()) return 0;
  return glyph < m_program.GetGlyphCount() ? glyph : 0;
}

// The document has no name for the code: that of the glyph, when no character map is to be trusted, or else the usual.
void TrueTypeGlyphs::TakeNameOfGlyph(FT_Face face, size_t code, BaseEncoding usual) {
  char name[256];
  if (!m_has_charmap && FT_HAS_GLYPH_NAMES(face) && m_glyphs[code] &&
      !FT_Get_Glyph_Name(face, m_glyphs[code], name, sizeof name))
    m_names[code] = m_new_names.emplace_back(name).c_str();
  // Gaps in the usual table are filled from the Standard one.
  if (!m_names[code]) m_names[code] = GetEncodingTable(usual)[code];
  if (!m_names[code]) m_names[code] = GetEncodingTable(BaseEncoding::Standard)[code];
}

void TrueTypeGlyphs::FindByMacintoshCodes(FT_Face face, bool is_named) {
  for (size_t code = 0; code < 256; ++code) {
    uint32_t& glyph = m_glyphs[code];
    if (is_named && m_names[code]) {
      // The name leads to the place of the character in MacRoman. Under WinAnsi code 0xC4 is
      // Adieresis, which MacRoman has at 0x80, so 0x80 is looked up. Names that MacRoman lacks are
      // sought among the names of glyphs.
      const int mac_code = GetMacRomanCode(m_names[code]);
      glyph = mac_code < 0 ? GetGlyphOfName(face, m_names[code])
                           : GetGlyphWithFallbacks(face, static_cast<uint32_t>(mac_code));
    }
    if (glyph) continue;
    // Without a name, or when the name led nowhere, the code itself is looked up.
    glyph = GetGlyphWithFallbacks(face, static_cast<uint32_t>(code));
    if (!m_names[code]) TakeNameOfGlyph(face, code, BaseEncoding::MacRoman);
  }
}

void TrueTypeGlyphs::FindByUnicode(FT_Face face) {
  for (size_t code = 0; code < 256; ++code) {
    uint32_t& glyph = m_glyphs[code];
    if (const char* name = m_names[code]) {
      // Small capitals and other variants have the character of the plain glyph.
      if (m_characters[code] != FindUnicode(name)) glyph = GetGlyphOfName(face, name);
      // Each step runs only while the glyph is 0: first the character, then the name, then a
      // number within the name.
      if (!glyph && m_characters[code]) glyph = GetGlyphWithFallbacks(face, m_characters[code]);
      if (!glyph) glyph = GetGlyphOfName(face, name);
      if (!glyph) glyph = GetNumberedGlyph(name);
    }
    if (glyph) continue;
    glyph = GetGlyphWithFallbacks(face, static_cast<uint32_t>(code));
    // A code that leads to no glyph gets no name here, so that the encoding doesn't claim a
    // character the program can't show.
    if (glyph && !m_names[code]) TakeNameOfGlyph(face, code, BaseEncoding::WinAnsi);
  }
}

void TrueTypeGlyphs::FindByCodes(FT_Face face) {
  for (size_t code = 0; code < 256; ++code) {
    if (!m_names[code]) TakeNameOfGlyph(face, code, BaseEncoding::WinAnsi);
    const auto plain = static_cast<uint32_t>(code);
    // Only a symbol map is searched on the private pages too; in other maps just the plain code
    // counts.
    m_glyphs[code] = m_is_symbol_map ? GetGlyphWithFallbacks(face, plain) : GetGlyph(face, plain);
  }
}

void TrueTypeGlyphs::FindByNames(FT_Face face) {
  for (size_t code = 0; code < 256; ++code)
    if (!m_glyphs[code] && m_names[code]) m_glyphs[code] = GetGlyphOfName(face, m_names[code]);
}

}  // namespace qox::PDF::Fnt
