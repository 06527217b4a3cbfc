// Text that was shaped with a font: its glyphs and their places. It never changes.
#pragma once

#include <vector>

#include "base/core/RefCounted.h"
#include "base/text/UString.h"
#include "graphics/font/ShapedGlyph.h"
#include "pdf/font/Font.h"

namespace qox::PDF {

class ShapedText final : public RefCountedObject {
public:
  enum Status : int32_t { e_FullShaping, e_PartialShaping, e_NoShaping };
  enum FailureReason : int32_t { e_NoFailure, e_UnsupportedFontType, e_NotIndexEncoded, e_FontDataNotFound };

  // Only composite fonts can be shaped. When their codes are no glyph indices, ligatures and the like are left out.
  static RefPtr<ShapedText> Create(const Font& font, const UString& text);

  ShapedText(const Font& font, std::span<const ShapedGlyph> records, const UString& text, Status status,
             FailureReason reason);
  const char* GetTypeName() const noexcept override { return "ShapedTextImpl"; }

  double GetScale() const noexcept { return 4000; }  // places are in this part of the font's size
  Status GetShapingStatus() const noexcept { return m_status; }
  FailureReason GetFailureReason() const noexcept { return m_reason; }
  const UString& GetText() const noexcept { return m_text; }
  const Font& GetFont() const noexcept { return m_font; }

  size_t GetNumGlyphs() const noexcept { return m_glyphs.size(); }
  uint32_t GetGlyph(size_t index) const { return GetRecord(index).glyph; }
  double GetGlyphXPos(size_t index) const { return GetRecord(index).x; }
  double GetGlyphYPos(size_t index) const { return GetRecord(index).y; }

  // With those that only stand for a further character of the glyph before them.
  std::span<const ShapedGlyph> GetRecords() const noexcept { return m_records; }

private:
  const ShapedGlyph& GetRecord(size_t index) const;

  Font m_font;
  std::vector<ShapedGlyph> m_records;
  std::vector<uint32_t> m_glyphs;  // records with a glyph, or that begin a piece of the text
  UString m_text;
  Status m_status;
  FailureReason m_reason;
};

}  // namespace qox::PDF
