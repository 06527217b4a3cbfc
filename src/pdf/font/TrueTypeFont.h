// TrueType fonts with codes of one byte, and those that have GBK text for codes.
#pragma once

#include "pdf/font/SimpleFont.h"

namespace qox::PDF::Fnt {

class TrueTypeFont : public SimpleFont {
public:
  explicit TrueTypeFont(SDF::Obj& dictionary);

  Font::Type GetType() const override { return Font::e_TrueType; }
  Font::Encoding GetEncoding() const override;
  bool GetGlyphIndex(uint32_t code, uint32_t& glyph) const override;

private:
  void ProgramOpened(const FontProgram& program) override;

  bool m_is_encoding_given = false;  // by name or by differences
  bool m_is_encoding_named = false;
  bool m_is_complete = false;  // others may read the characters
  std::array<uint32_t, 256> m_glyphs{};
};

// Fonts of Chinese names, for which nothing is embedded
class GBKTrueTypeFont final : public TrueTypeFont {
public:
  explicit GBKTrueTypeFont(SDF::Obj& dictionary);

  Font::Type GetType() const override { return Font::e_GBKTrueType; }
  double GetWidth(uint32_t code, const SubstGlyph* = nullptr) const override;
  int32_t MapToCID(StringRef text, uint32_t& code, uint32_t& cid) const override;
  uint32_t MapToCID(uint32_t code) const override { return m_characters->MapToCID(code); }
  bool MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count, bool use_to_unicode) const override;

private:
  std::shared_ptr<const CMap> m_characters;
};

}  // namespace qox::PDF::Fnt
