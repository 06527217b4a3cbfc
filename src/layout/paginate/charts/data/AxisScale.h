// The numbers along an axis: where it begins and ends, what its steps are, and where each value stands. All of it is
// arithmetic, without any text or drawing.
#pragma once

#include "layout/paginate/charts/data/PreparedChart.h"

namespace qox::Layout {

// `place` is that of marks and lines of the grid. Categories, and dates with bars, have them at their edges, while
// their labels stand in the middle: GetPlace(value).
struct AxisTick {
  double value = 0;  // also of a logarithmic axis: 1, 10, 100
  double place = 0;
};

// Inside, a logarithmic scale counts in powers of its base, and one of dates in its base unit.
class AxisScale {
public:
  AxisScale() = default;
  // `length` is that of the axis, `label` what a label and the gap beside it take of it.
  AxisScale(const PreparedAxis& axis, Unit length, Unit label);

  // A part of the length of the axis: 0 is its left or its upper end, whatever stands there. A category has its middle
  // at its number, and its edges half a step from there. What is beyond the ends gives less than 0 or more than 1.
  double GetPlace(double value) const { return PlaceCounted(Count(value)); }
  double GetPointPlace(double value) const;  // of a point: on an axis of months, all days of a month share its place
  double GetStep() const;  // from one category, or one day, month or year of dates, to the next; never negative
  double GetLeast() const { return GetValue(m_least); }  // the ends, as values
  double GetMost() const { return GetValue(m_most); }
  bool BeginsAtEnd() const { return m_begins_at_end; }  // the least value stands at the right or at the lower end
  std::vector<AxisTick> GetTicks() const;               // one more than there are categories, unless these are too many
  std::vector<AxisTick> GetSmallTicks() const;

  // A value as the axis shows it, in its format and in its display units.
  static std::string Show(const PreparedAxis& axis, double value);

private:
  void SetNumbers(const PreparedAxis& axis, Unit length, int32_t most_steps);
  void SetPowers(const PreparedAxis& axis, int32_t most_steps);
  void SetDates(const PreparedAxis& axis, int32_t most_steps);
  void ChooseTimeSteps(const ChartAxis& axis, double days, int32_t most_steps);
  double Count(double value) const;
  double GetValue(double counted) const;
  double GetLength() const { return m_most - m_least + (m_has_bands ? 1 : 0); }
  double PlaceCounted(double counted) const;
  std::vector<AxisTick> MakeTicks(double step, ChartTimeUnit unit) const;

  double m_least = 0, m_most = 1, m_step = 0.1, m_small_step = 0.02;
  double m_log_base = 0;
  bool m_has_bands = false;  // categories and dates have a part of the axis around them; else they stand on the marks
  bool m_begins_at_end = false;
  // none: these aren't dates
  ChartTimeUnit m_base_unit = ChartTimeUnit::none, m_step_unit = ChartTimeUnit::none,
                m_small_step_unit = ChartTimeUnit::none;
};

// Where an axis crosses its partner, as a place on that. The partner's scale tells it.
double FindCrossing(const PreparedAxis& axis, const PreparedAxis& partner, const AxisScale& partner_scale);

}  // namespace qox::Layout
