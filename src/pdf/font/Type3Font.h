// Fonts whose glyphs are content. Their widths and boxes are in units of their own, which the matrix of the font makes
// text space of.
#pragma once

#include "pdf/font/SimpleFont.h"

namespace qox::PDF::Fnt {

class Type3Font final : public SimpleFont {
public:
  explicit Type3Font(SDF::Obj& dictionary);

  Font::Type GetType() const override { return Font::e_Type3; }
  StringRef GetName() const override;
  StringRef GetEmbeddedFontName() const override { return GetName(); }
  bool IsEmbedded() const override { return true; }
  bool MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count, bool use_to_unicode) const override;

  Matrix2D GetType3FontMatrix() const override;
  SDF::Obj* GetType3GlyphStream(uint32_t code) const override;
  Rect KeepType3GlyphsBox(const std::function<Rect()>& measure) const override;

  // These have no meaning here and raise errors.
  uint32_t GetUnitsPerEm() const override;
  bool GetGlyphPath(uint32_t code, const OutlineRequest& request, GlyphOutline& outline,
                    uint32_t* glyph) const override;
  SDF::Obj* GetEmbeddedFont() const override;
  int32_t GetEmbeddedFontBufSize() const override;

private:
  std::array<SDF::Obj*, 256> m_procedures{};
  mutable std::once_flag m_measured_once;
  mutable Rect m_glyphs_box;
};

}  // namespace qox::PDF::Fnt
