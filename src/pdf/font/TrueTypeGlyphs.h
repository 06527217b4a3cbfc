// How the codes of a simple TrueType font lead to glyphs. Programs have several character maps, documents often say the
// wrong thing about them, and subsets leave out what they need; so there is a way after the other.
#pragma once

#include <array>
#include <deque>
#include <string>
#include <string_view>
#include <unordered_map>

#include "pdf/font/FontProgram.h"
#include "pdf/font/GlyphNames.h"

using FT_Face = struct FT_FaceRec_*;

namespace qox::PDF::Fnt {

struct TrueTypeCodes {
  BaseEncoding encoding = BaseEncoding::None;
  bool is_named = false;        // the encoding has one of the standard names
  bool uses_own_codes = false;  // the program's codes count, not the names of glyphs
};

class TrueTypeGlyphs {
public:
  using Glyphs = std::array<uint32_t, 256>;

  // The names and the characters of all codes, as far as the document tells
  TrueTypeGlyphs(const FontProgram& program, const EncodingTable& names, const std::array<char16_t, 256>& characters)
      : m_program(program), m_names(names), m_characters(characters) {}

  Glyphs Find(const TrueTypeCodes& codes);  // leaves the character map selected that it went by
  const EncodingTable& GetNames() const noexcept { return m_names; }  // with those found on the way

private:
  enum class Mode { Direct, Unicode, Macintosh };
  struct Charmaps;

  Mode SelectCharmap(FT_Face face, const TrueTypeCodes& codes);
  void FindByMacintoshCodes(FT_Face face, bool is_named);
  void FindByUnicode(FT_Face face);
  void FindByCodes(FT_Face face);
  void FindByNames(FT_Face face);
  uint32_t GetGlyph(FT_Face face, uint32_t code) const;
  uint32_t GetGlyphWithFallbacks(FT_Face face, uint32_t code) const;
  uint32_t GetGlyphOfName(FT_Face face, const char* name);
  uint32_t GetNumberedGlyph(std::string_view name) const;
  void TakeNameOfGlyph(FT_Face face, size_t code, BaseEncoding usual);

  const FontProgram& m_program;
  EncodingTable m_names;
  const std::array<char16_t, 256>& m_characters;
  Glyphs m_glyphs{};
  bool m_has_charmap = false;
  bool m_is_symbol_map = false;
  std::deque<std::string> m_new_names;
  std::unordered_map<std::string, uint32_t> m_glyphs_by_name;  // made when needed
};

}  // namespace qox::PDF::Fnt
