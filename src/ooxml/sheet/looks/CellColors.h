// Colours of workbooks: stated by themselves, by the theme or by a palette, and mixed with white or black.
#pragma once

#include "io/schema/Node.h"
#include "ooxml/drawing/paint/FlowTheme.h"

namespace qox::Sheets {

class CellColors {
public:
  CellColors(const OOXML::FlowTheme& theme, const XML::Node* styles);  // x:styleSheet, which may be null

  // As cells number them, which begin with the light ones. Tints above 0 are mixed with white, the others with black.
  uint32_t GetThemeColor(uint32_t number, std::optional<double> tint = {}) const;
  std::optional<uint32_t> Find(const XML::Node* color) const;  // of x:color and its kin, as ARGB; null: none is stated

private:
  uint32_t GetSlot(uint32_t number) const;  // of the theme, in its own order
  uint32_t GetIndexed(uint32_t index) const;

  std::array<uint32_t, 12> m_theme;
  std::vector<uint32_t> m_palette;  // the workbook's own; empty: the usual one
};

}  // namespace qox::Sheets
