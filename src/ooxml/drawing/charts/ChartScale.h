// The numbers along an axis.
#pragma once

#include "ooxml/drawing/charts/ChartData.h"

namespace qox::OOXML {

class ChartScale {
public:
  ChartScale() = default;
  // A scale for values in this range, unless the axis fixes its ends and its steps. `has_zero`: the scale needs the
  // zero, on which bars and areas stand. `most_steps` is how many have room.
  ChartScale(const ChartAxis& axis, double least, double most, bool has_zero, double most_steps);

  // 0 is the beginning of the axis, 1 its end. What isn't above zero lies at the beginning of a logarithmic one.
  double GetPlace(double value) const;
  double GetZero() const { return GetPlace(0); }
  std::vector<double> GetMarks() const;

private:
  void SetPowers(const ChartAxis& axis, double least, double most, double most_steps);

  double m_least = 0, m_most = 1, m_step = 0.2;
  double m_base = 0;  // of a logarithmic scale, which counts in its powers; else 0
  bool m_is_reversed = false;
};

}  // namespace qox::OOXML
