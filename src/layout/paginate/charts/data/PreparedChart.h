// What follows from the data of a chart, made once when it is drawn: which axis each series has, where its points
// stand, and how far each axis must reach. The model stays as it is, and must stay while this is used.
#pragma once

#include <cmath>
#include <string>
#include <vector>

#include "layout/paginate/charts/data/TrendFit.h"

namespace qox::Layout {

struct ChartRange {
  double least = INFINITY, most = -INFINITY, least_above_zero = INFINITY;

  bool IsEmpty() const { return least > most; }
  void Add(double value) {
    if (!std::isfinite(value)) return;
    least = std::min(least, value), most = std::max(most, value);
    if (value > 0) least_above_zero = std::min(least_above_zero, value);
  }
};

struct PreparedAxis {
  const ChartAxis* model = nullptr;  // never null; an axis that the file names and lacks is made, and hidden
  uint32_t partner = 0;              // its place among the axes
  bool is_upright = false;           // stands left or right of the plot
  Direction side = Direction::down;
  ChartRange range;         // of all that its series show, with error bars and trendlines; of dates: their days
  uint32_t categories = 0;  // how many; 0: it has numbers
  bool has_dates = false;   // and they can be read
  ChartNumbers days;        // then these, as the day numbers of spreadsheets
  double smallest_gap = 0;  // between two of them
  bool is_percent = false;  // of stacks: its values are parts of 1
  bool is_between = true;   // categories stand between two marks, not on them
  bool needs_room_for_labels = false;  // beyond its longest bar
  ChartSeries::Kind kind = {};         // of the first series that uses it
  std::string format;                  // of its numbers: its own, or that of its first series
  double day_shift = 0;                // to be added to numbers that are shown as dates
  double stated_shift = 0;             // and to the days that the file states for an axis of dates
};

// A point along both axes. A category is told by its number, from 0; its middle is there.
struct PreparedPoint {
  uint32_t point = 0;         // in the model
  bool begins_piece = false;  // of a line, as a value is missing in front of it
  bool is_missing = false;    // it stands for a value that the data lack
  double along = 0;           // the category, the day or the first number
  double value = 0;           // its own
  double from = 0, to = 0;    // the values where it begins and ends on its stack; the first one is 0 without one
};

struct ErrorSpan {
  uint32_t point = 0;  // its place in PreparedSeries::points
  double from = 0, to = 0;
};

struct PreparedSeries {
  const ChartSeries* model = nullptr;
  uint32_t along = 0, values = 0;  // the places of its axes
  bool is_mirrored = false;        // its own axis is hidden, and runs to the other side than the one that it uses
  // How many clusters of bars share a category, and which one has this series. Stacked series share one.
  uint32_t cluster = 0, clusters = 1;
  double gap = 150, overlap = 0;               // between its bars, see ChartAxis
  std::vector<PreparedPoint> points;           // in the order in which they are drawn, so by date where there are dates
  std::vector<std::vector<ErrorSpan>> errors;  // for each of the model's error bars
  FittedTrend trend;
};

struct PreparedChart {
  explicit PreparedChart(const ChartModel& chart);
  PreparedChart(const PreparedChart&) = delete;

  // The name of a category in its format, or the day; empty where there is none.
  std::string ShowCategory(const PreparedAxis& axis, uint32_t category, size_t level = 0) const;

  const ChartModel& model;
  std::vector<PreparedSeries> series;  // in the order in which they are drawn: areas, boxes, lines
  std::vector<uint32_t> in_legend;     // places in `series`, in the order of the legend
  std::vector<PreparedAxis> axes;
  double largest_size = 0;  // of bubbles

private:
  std::vector<std::unique_ptr<const ChartAxis>> m_made;  // axes that the model lacks

  friend class ChartPreparation;
};

}  // namespace qox::Layout
