// Type 1 fonts, and those of unknown kinds. Glyphs are found by their names.
#pragma once

#include "pdf/font/SimpleFont.h"

namespace qox::PDF::Fnt {

class Type1Font final : public SimpleFont {
public:
  explicit Type1Font(SDF::Obj& dictionary, Font::Type type = Font::e_Type1);  // or e_MMType1

  Font::Type GetType() const override { return m_type; }
  bool IsCFF() const override;
  bool GetGlyphIndex(uint32_t code, uint32_t& glyph) const override;

private:
  void FindGlyphsByCharacter(FT_FaceRec_* face) const;
  bool TakeEncodingOfProgram();

  Font::Type m_type;
  mutable std::once_flag m_glyphs_once;
  mutable std::array<uint32_t, 256> m_glyphs{};
};

// The font's own codes, not those that FreeType makes of the names. False when there are none.
bool SelectBuiltInCharmap(FT_FaceRec_* face);

}  // namespace qox::PDF::Fnt
