// The numbers along an axis: where it begins and ends, what its steps are, and where each value stands. All of it is
// arithmetic, without any text or drawing.
#pragma once

#include "layout/paginate/charts/data/PreparedChart.h"

namespace qox::Layout {

struct AxisTick {
  double value = 0;  // also of a logarithmic axis: 1, 10, 100
  double place = 0;
};

class AxisScale {
public:
  AxisScale() = default;
  // `length` is that of the axis, `label` what a label and the gap beside it take of it.
  AxisScale(const PreparedAxis& axis, Unit length, Unit label);

  // A part of the length of the axis: 0 is its left or its upper end, whatever stands there. A category has its middle
  // at its number, and its edges half a step from there. What is beyond the ends gives less than 0 or more than 1.
  double GetPlace(double value) const;
  double GetStep() const;   // from one category, or one day, month or year of dates, to the next; never negative
  double GetLeast() const;  // the ends, as values
  double GetMost() const;
  std::vector<AxisTick> GetTicks() const;  // numbers and dates: where labels and lines stand; categories: their edges
  std::vector<AxisTick> GetSmallTicks() const;

  // A value as the axis shows it, in its format and in its display units.
  static std::string Show(const PreparedAxis& axis, double value);

private:
  double m_least = 0, m_most = 1, m_step = 1, m_small_step = 0.2;
  double m_log_base = 0;
  bool m_begins_at_end = false;  // the least value stands at the right or at the lower end
};

// Where an axis crosses its partner, as a place on that. The partner's scale tells it.
double FindCrossing(const PreparedAxis& axis, const PreparedAxis& partner, const AxisScale& partner_scale);

}  // namespace qox::Layout
