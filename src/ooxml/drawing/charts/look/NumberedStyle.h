// What one of the 48 numbered styles gives to parts of a chart that state nothing. They stand in six rows of eight: the
// column chooses the colours of series, the row all else. The first four rows are white, the fifth has a coloured
// ground, the last one a black one.
#pragma once

#include "layout/elements/charts/ChartModel.h"
#include "ooxml/drawing/charts/SeriesColors.h"

namespace qox::OOXML {

class NumberedStyle {
public:
  explicit NumberedStyle(uint32_t number) : m_number(number) {}

  bool IsWhite() const { return m_number <= 32; }
  bool IsBlack() const { return m_number >= 41 && m_number <= 48; }

  // Colours are 0 where the style has none.
  uint32_t GetAreaColor(const ColorContext& colors) const;  // of all that isn't white
  uint32_t GetPlotColor(const ColorContext& colors) const;
  uint32_t GetTextColor(const ColorContext& colors) const;     // on black; also of lines there
  uint32_t GetOutlineColor(const ColorContext& colors) const;  // of columns and the like, and of trendlines
  Layout::Unit GetLineWidth() const;                           // of series

private:
  uint32_t m_number;
};

}  // namespace qox::OOXML
