// Where points begin and end that stand on those of other series.
#pragma once

#include <tuple>
#include <unordered_map>

#include "layout/paginate/charts/data/PreparedChart.h"

namespace qox::Layout {

// Boxes above and below zero have stacks of their own. Lines and areas stand on the sum of those before them.
class SeriesStacks {
public:
  explicit SeriesStacks(std::span<const PreparedSeries> series);

  void Place(PreparedSeries& series);  // in the order in which they are drawn
  // What a value is on the axis: that of a stack of 100 % is a part of its sum.
  double GetPart(const PreparedSeries& series, uint32_t point) const;

private:
  struct Stack {
    double above = 0, below = 0;  // the ends so far
    double sum = 0;               // of all sizes
  };
  using Key = std::tuple<ChartSeries::Stacking, uint32_t, uint32_t, uint32_t, bool>;
  static Key GetKey(const PreparedSeries& series);

  std::map<Key, std::unordered_map<uint32_t, Stack>> m_stacks;
};

}  // namespace qox::Layout
