// What a chart says: its numbers, and how its parts are to look. All that follows from these, such as the range of an
// axis or the height of a stack, is made when the chart is drawn and never kept here: so data may change at any time.
#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "layout/drawing/Shape.h"
#include "layout/styles/Style.h"
#include "layout/values/Rare.h"

namespace qox::Layout {

// Points with greater numbers are left out by whoever reads a chart.
constexpr uint32_t kMostChartPoints = 1 << 20;
constexpr size_t kMostCategoryLevels = 50;

// Values and names by the numbers of their points: ascending, each once. A missing one has no entry.
struct ChartNumber {
  uint32_t point = 0;
  double value = 0;  // finite
};
using ChartNumbers = std::vector<ChartNumber>;
struct ChartName {
  uint32_t point = 0;
  std::string text;
};
using ChartNames = std::vector<ChartName>;

template <class T>
const T* FindPoint(const std::vector<T>& points, uint32_t point) {
  const auto found = std::lower_bound(points.begin(), points.end(), point,
                                      [](const T& one, uint32_t number) { return one.point < number; });
  return found != points.end() && found->point == point ? &*found : nullptr;
}

// For those who read points: brings them into their order, and leaves out what has no place.
template <class T>
void OrderPoints(std::vector<T>& points) {
  std::erase_if(points, [](const T& one) { return one.point >= kMostChartPoints; });
  std::ranges::stable_sort(points, {}, &T::point);
  const auto same = std::ranges::unique(points, {}, &T::point);
  points.erase(same.begin(), same.end());
}

struct ChartLine {
  uint32_t color = 0;  // nothing is drawn, while its alpha value is 0
  Unit width = 30;
  Shape::Cap cap = Shape::Cap::round;
  Shape::Join join = Shape::Join::round;
  std::vector<Unit> dashes = {};  // and the gaps between them, in turn

  bool IsSeen() const { return width > 0 && color >> 24; }
};

struct ChartGradient {  // over whatever it fills
  Gradient::Type type = Gradient::Type::linear;
  double angle = 0;  // clockwise from the right, in degrees
  std::vector<Gradient::Stop> stops;
};

struct ChartFill {
  uint32_t color = 0;  // nothing, while its alpha value is 0
  Rare<ChartGradient> gradient;

  bool IsSeen() const { return color >> 24 || gradient; }
};

// Where the file wants a part to stand, as parts of the width and height of the chart. What it leaves open is found
// when the chart is drawn.
struct ChartPlace {
  std::optional<double> left, top, width, height;

  bool IsOpen() const { return !left && !top && !width && !height; }
};

// A title or another text that may hold any paragraphs. These stand in one of the boxes that are the children of the
// chart, so that they take part in the document like all text.
struct ChartTitle {
  uint32_t box = 0;            // its number among them, from 1; 0: there is no text
  std::optional<double> turn;  // clockwise in degrees; none: that of an axis on the left or right is read from below
  ChartPlace place;
  bool lies_above = false;  // the plot, which keeps no room free for it
};

enum class ChartTicks : uint8_t { none, across, inside, outside };
enum class ChartTimeUnit : uint8_t { none, days, months, years };

struct ChartAxis {
  enum class Labels : uint8_t { beside_axis = 1, high, low, none };  // low: at the first end of the other axis
  enum class Crossing : uint8_t { automatic, at_value, at_least, at_most };

  uint32_t id = 0;              // series name their axes by it
  uint32_t partner = 0;         // the id of the axis that it crosses
  bool has_categories = false;  // else numbers
  bool has_dates = false;       // the categories are days, which stand as far from each other as they are
  bool is_shown = true, is_reversed = false;
  bool meets_middle = false;  // of an axis with numbers: it crosses the other one in the middle of a category, and not
                              // between two. Points of lines then begin at the edge of the plot.
  Direction side = Direction::down;  // of the plot, where the file sees it

  // Where on its partner this axis stands; automatic: at zero, or at the end that is nearest to it
  Crossing crossing = Crossing::automatic;
  double crossing_value = 0;

  // The scale; without a value, or with one that makes no sense, it follows from the data
  std::optional<double> least, most, step, small_step;
  double log_base = 0;      // from 2 to 1000: the axis is logarithmic
  double display_unit = 0;  // labels show how many of these there are; 0: the numbers themselves
  ChartTimeUnit base_unit = ChartTimeUnit::none, step_unit = ChartTimeUnit::none, small_step_unit = ChartTimeUnit::none;

  // Names of categories; of several levels the first one stands next to the axis, the others group those before them.
  std::vector<ChartNames> names;
  ChartNumbers days;  // or the dates, as the day numbers of spreadsheets

  // Categories
  uint32_t marks_every = 1, labels_every = 0;  // 0: as many as have room
  double gap = 150;                            // between the bars of two categories, in percent of a bar
  double overlap = 0;                          // of the bars of one category; below 0 there are gaps

  Labels labels = Labels::beside_axis;
  std::string format;            // of numbers and dates; empty: that of the data
  std::optional<double> turn;    // of labels, clockwise in degrees; none: as they have room
  std::shared_ptr<Style> style;  // of labels; null: that of the chart
  ChartTicks ticks = ChartTicks::none, small_ticks = ChartTicks::none;
  ChartLine line{0xFF868686, 20}, grid, small_grid;
  ChartTitle title;
};

struct ChartLabels {  // that stand at the points
  enum class Place : uint8_t { usual, middle, inner_end, inner_base, outer_end, left, above, right, below, best };

  bool shows_value = false, shows_percent = false, shows_category = false, shows_series = false;
  bool shows_size = false;  // of bubbles
  bool shows_cell = false;  // `cell`, what another cell says of the point
  std::string cell;
  std::string text;  // instead of all these
  std::string separator = ", ";
  std::string format;  // of values and per cents; empty: that of the data
  Place place = Place::usual;
  Vec offset;                    // from there
  ChartPlace corner;             // or this is where it begins
  std::shared_ptr<Style> style;  // null: that of the chart
  ChartFill fill;
  ChartLine line;

  bool IsSeen() const {
    return shows_value || shows_percent || shows_category || shows_series || shows_size || shows_cell || !text.empty();
  }
};

struct ChartMarker {
  enum class Kind : uint8_t { none, diamond = 4, dot, square, circle, dash, plus, star, triangle, cross };

  Kind kind = Kind::none;
  Unit size = 250;
  ChartFill fill;
  ChartLine line;
};

// What a point has that differs from its series
struct ChartPoint {
  uint32_t point = 0;
  std::optional<ChartFill> fill = {};
  std::optional<ChartLine> line = {};
  std::optional<double> pulled_out = {};  // see ChartSeries
  Rare<ChartMarker> marker = {};
  Rare<ChartLabels> labels = {};
};

struct ChartTrendline {
  enum class Kind : uint8_t { exponential = 1, linear, logarithmic, moving_average, polynomial, power };

  Kind kind = Kind::linear;
  std::string name;
  ChartLine line{0xFF000000, 40};
  double forward = 0, backward = 0;  // beyond the data, in units of the axis or in categories
  std::optional<double> intercept;
  uint32_t order = 2, period = 2;  // of a polynomial, of a moving average
  bool shows_equation = false, shows_r_squared = false;
  std::string format;  // of the numbers in them
  std::string text;    // instead of both
  Vec offset;          // of this label, from where it stands by itself
  std::shared_ptr<Style> style;
};

struct ChartErrorBars {
  enum class Ends : uint8_t { both, minus, plus };
  enum class Amount : uint8_t { fixed, percent, deviation, standard_error, own };

  bool is_upright = true;  // else along the first axis
  Ends ends = Ends::both;
  Amount amount = Amount::fixed;
  double value = 0;
  ChartNumbers minus, plus;  // of their own
  bool has_caps = true;
  ChartLine line{0xFF000000, 30};
};

struct ChartBins {  // of a histogram
  std::optional<double> underflow, overflow, width;
  std::optional<uint32_t> count;
  bool closes_right = true;  // a value on the border of two bins belongs to the first one
};

struct ChartSeries {
  enum class Kind : uint8_t { columns = 1, bars, pie, points, ring, radar, histogram = 8, sunburst = 12 };
  enum class Stacking : uint8_t { none = 1, sums, percent };
  // How it is drawn in a chart with axes; boxes: columns or bars. A stock series has only the markers that its points
  // state.
  enum class Look : uint8_t { boxes = 1, line, markers, line_and_markers, stock };

  Kind kind = Kind::columns;
  Look look = Look::boxes;
  Stacking stacking = Stacking::none;
  uint32_t group = 0;       // series with the same one stand on each other, or side by side
  bool fills_area = false;  // below its line
  bool is_smooth = false;
  bool is_in_legend = true;
  uint32_t number = 0;                       // in the file; only colours go by it
  uint32_t names_axis = 0, values_axis = 0;  // ids: of categories or the first numbers of points, and of values

  std::string name;
  ChartNumbers values;
  ChartNumbers across;  // the first numbers of points
  ChartNumbers sizes;   // of bubbles
  uint32_t points = 0;  // how many it spans, with the missing ones behind the last value
  std::string format;   // of its values
  ChartFill fill;
  ChartLine line;
  ChartMarker marker;
  double pulled_out = 0;  // how far slices are from the middle, in percent of the radius
  double bubble_scale = 1;
  bool sizes_are_areas = true;  // else diameters
  bool shows_negative_sizes = false;
  std::vector<ChartPoint> own;  // ascending
  Rare<ChartLabels> labels;
  Rare<ChartTrendline> trendline;
  std::vector<ChartErrorBars> error_bars;
  Rare<ChartBins> bins;
};

struct ChartLegend {
  enum class Side : uint8_t { left = 1, top, right, bottom, corner };  // corner: above on the right

  Side side = Side::right;
  ChartPlace place;
  bool lies_above = false;       // the plot
  std::vector<uint32_t> hidden;  // entries, ascending
  std::shared_ptr<Style> style;  // null: that of the chart
  ChartFill fill;
  ChartLine line;
};

struct ChartDataTable {                                             // below the plot
  bool has_rows = false, has_columns = false, has_outline = false;  // lines
  bool shows_keys = false;
  ChartLine line{0xFF000000, 20};
  std::shared_ptr<Style> style;  // null: that of the categories
};

// The last values of a pie, in a second one or a bar beside it
struct ChartSplit {
  enum class Kind : uint8_t { percent = 1, position, value, own };

  bool is_pie = true;
  Kind kind = Kind::position;
  double limit = 4;              // those below it move, or that many
  std::vector<uint32_t> points;  // or these, ascending
  double gap = 100, size = 75;   // in percent of the first pie's radius, and of its size
};

enum class ChartBlanks : uint8_t { gap = 1, spanned, zero };  // what missing values are in lines

struct ChartModel {
  std::vector<ChartSeries> series;  // in the order of the file
  std::vector<ChartAxis> axes;
  std::shared_ptr<Style> style;  // of text that has none; null: 10 points of Calibri
  ChartFill fill;
  ChartLine line;
  ChartTitle title;
  Rare<ChartLegend> legend;
  Rare<ChartDataTable> table;
  ChartPlace plot;
  bool plot_has_labels = true;  // its place is that of the plot with the labels of its axes
  ChartFill plot_fill;
  ChartLine plot_line;
  ChartBlanks blanks = ChartBlanks::gap;
  std::vector<uint32_t> colors;  // of slices without a fill; empty: the usual ones
  ChartLine series_lines;        // between the parts of stacked bars, and from a pie to its second one
  Rare<ChartLine> high_low;      // from the least to the greatest value of each category
  double hole = 0;               // of rings, in percent of their radius
  double first_angle = 0;        // of slices, clockwise from above in degrees
  Rare<ChartSplit> split;
  Unit padding = 200;             // around title and legend, and between plot and labels
  bool counts_from_1904 = false;  // are the days, as those of some spreadsheets; see kDaysTo1904
};

constexpr double kDaysTo1904 = 1462;  // more, so that the usual formats show them

}  // namespace qox::Layout
