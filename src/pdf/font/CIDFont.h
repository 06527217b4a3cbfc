// The descendant of a composite font: metrics by CID, and the way from CIDs to the glyphs of the program. What other
// fonts call a code is a CID here.
#pragma once

#include <array>
#include <atomic>
#include <set>
#include <vector>

#include "pdf/font/FontImpl.h"

namespace qox::PDF::Fnt {

class CIDFont final : public FontImpl {
public:
  CIDFont(SDF::Obj& dictionary, Font::Type type);  // e_CIDType0 or e_CIDType2

  Font::Type GetType() const override { return m_type; }
  bool IsHorizontalMode() const override { return m_is_horizontal; }
  void SetHMode(bool is_horizontal) override { m_is_horizontal = is_horizontal; }
  StringRef GetOrdering() const override;
  Font::Encoding GetEncoding() const override;
  bool MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count, bool use_to_unicode) const override;

  double GetWidth(uint32_t cid, const SubstGlyph* subst = nullptr) const override;
  double GetMaxWidth() const override { return m_max_width; }
  double GetMissingWidth() const override { return m_default_width; }
  double GetVerticalAdvance(uint32_t cid, double& x, double& y) const override;

  bool GetGlyphIndex(uint32_t cid, uint32_t& glyph) const override;
  bool HasIdentityCIDToGIDMap() const override;
  bool IsCFF() const override;

  // To call once the program is open, see GetProgram. False for a CID beyond the map.
  bool MapToGlyph(uint32_t cid, uint32_t& glyph) const;
  // This library makes such fonts for text that no program is embedded for. Their widths are those of the substitute.
  bool IsMadeForSubstitute() const noexcept { return m_is_made_for_substitute; }
  // The glyphs of the program that are worth keeping: `parent` tells which are spaces, and those may be skipped.
  std::set<uint16_t> GetGlyphIndexSet(const Font& parent, bool skip_spaces) const;

private:
  struct Width {
    uint32_t first, last;
    double width;
    Width From(uint32_t cid) const noexcept { return {cid, last, width}; }
    bool IsContinuedBy(const Width& next) const noexcept { return width == next.width; }
  };
  struct Vertical {
    uint32_t first, last;
    std::array<int32_t, 3> metrics;  // the advance, and where the origin is
    Vertical From(uint32_t cid) const noexcept { return {cid, last, metrics}; }
    bool IsContinuedBy(const Vertical& next) const noexcept { return metrics == next.metrics; }
  };

  void ReadWidths();
  void ReadVerticalMetrics();
  void ReadGlyphMap();
  void ProgramOpened(const FontProgram& program) override;

  Font::Type m_type;
  bool m_is_made_for_substitute;
  std::atomic<bool> m_is_horizontal = true;
  int32_t m_default_width = 1000;
  double m_max_width = 0;
  int32_t m_default_origin = 880, m_default_advance = -1000;
  std::vector<Width> m_widths;
  std::vector<Vertical> m_vertical;
  std::vector<uint16_t> m_glyphs;  // by CID; empty when CIDs are glyph indices
};

}  // namespace qox::PDF::Fnt
