// A composite font: a CMap cuts text into codes and maps them to CIDs, a descendant has the glyphs and metrics of
// these.
//
// The Unicode text of a code comes from the first of these that has it: the ToUnicode entry, or else the collection of
// characters that the CIDs belong to; what an edit of the document added; the character map of the program.
#pragma once

#include <string>
#include <vector>

#include "pdf/font/CIDFont.h"
#include "pdf/font/CMap.h"

namespace qox::FT {
class FreeTypeFace;
}

namespace qox::PDF::Fnt {

class Type0Font final : public FontImpl {
public:
  explicit Type0Font(SDF::Obj& dictionary);

  Font::Type GetType() const override { return Font::e_Type0; }
  bool IsSimple() const override { return !m_encoding || m_encoding->IsSingleByte(); }
  bool IsHorizontalMode() const override { return !m_encoding || m_encoding->IsHorizontal(); }
  const FontImpl& GetCarrier() const override { return m_cid_font; }
  StringRef GetOrdering() const override { return m_cid_font.GetOrdering(); }
  Font::Encoding GetEncoding() const override;

  int32_t MapToCID(StringRef text, uint32_t& code, uint32_t& cid) const override;
  uint32_t MapToCID(uint32_t code) const override { return m_encoding ? m_encoding->MapToCID(code) : 0; }
  bool MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count, bool use_to_unicode) const override;
  bool GetGlyphIndex(uint32_t code, uint32_t& glyph) const override;
  bool HasIdentityCIDToGIDMap() const override;
  void SetToUnicode(SDF::Obj* to_unicode) override;

  double GetWidth(uint32_t code, const SubstGlyph* subst = nullptr) const override;
  double GetMaxWidth() const override { return m_cid_font.GetMaxWidth(); }
  double GetMissingWidth() const override { return m_cid_font.GetMissingWidth(); }
  double GetVerticalAdvance(uint32_t code, double& x, double& y) const override;
  double GetBuiltInWidth(uint32_t code) const override { return m_cid_font.GetBuiltInWidth(MapToCID(code)); }
  uint32_t GetUnitsPerEm() const override { return m_cid_font.GetUnitsPerEm(); }
  bool GetGlyphPath(uint32_t code, const OutlineRequest& request, GlyphOutline& outline,
                    uint32_t* glyph) const override;

  bool IsCFF() const override { return m_cid_font.IsCFF(); }
  bool IsEmbedded() const override { return m_cid_font.IsEmbedded(); }
  StringRef GetEmbeddedFontName() const override { return m_cid_font.GetEmbeddedFontName(); }
  SDF::Obj* GetEmbeddedFont() const override { return m_cid_font.GetEmbeddedFont(); }
  int32_t GetEmbeddedFontBufSize() const override { return m_cid_font.GetEmbeddedFontBufSize(); }
  Font GetDescendant() const override { return m_descendant; }

  const CMap* GetEncodingCMap() const noexcept { return m_encoding.get(); }
  // Of the program, or of what stands in for it; null when there is neither.
  std::shared_ptr<const FT::FreeTypeFace> GetShapingFace() const;

private:
  void FindTextSources() const;
  bool FindSupplement(uint32_t code, std::span<char16_t> units, int32_t& count) const;
  bool FindInProgram(uint32_t code, std::span<char16_t> units, int32_t& count) const;
  bool HasOwnCIDs() const;
  SubstGlyph GetSubstGlyph(uint32_t code) const;

  Font m_descendant;
  const CIDFont& m_cid_font;
  std::shared_ptr<const CMap> m_encoding;  // null when it can't be read: then text has no characters
  std::string m_collection;                // such as "Adobe-Japan1"

  // Made when text is first asked for
  mutable std::once_flag m_sources_once, m_characters_once, m_shaping_once, m_glyph_codes_once;
  mutable std::shared_ptr<const CMap> m_to_unicode, m_collection_text;
  mutable std::vector<uint32_t> m_characters;  // of the program, by glyph
  mutable std::shared_ptr<const FT::FreeTypeFace> m_shaping_face;
  mutable bool m_has_glyph_codes = false;
};

}  // namespace qox::PDF::Fnt
