// What the part of a chart says, as far as it is drawn. Colours are those of the theme already; texts and nodes are
// the part's own, which must stay.
#pragma once

#include <set>

#include "ooxml/drawing/text/FlowDmlRunProperties.h"

namespace qox::OOXML {

struct ChartLine {
  uint32_t color = 0;  // nothing is drawn, while its alpha value is 0
  Layout::Unit width = 30;
};

struct ChartText {
  const XML::Node* rich = nullptr;  // a text body, if it has its own formats
  std::string plain;                // its letters
  FlowDmlRunProperties format;

  bool IsEmpty() const { return !rich && plain.empty(); }
};

struct ChartAxis {
  uint32_t id = 0;
  bool has_values = false;  // else categories
  XML::Token side{};        // l, r, t or b
  bool is_shown = true, is_reversed = false, has_labels = true, has_grid = false;
  bool meets_middle = false;                // of the first category, not its beginning
  std::optional<double> least, most, step;  // what the file fixes of its scale
  std::optional<double> log_base;           // the steps of a logarithmic one are its powers
  std::string number_format;                // empty: that of the data
  ChartLine line, grid;
  FlowDmlRunProperties text;
  ChartText title;
};

struct ChartLabels {  // that stand at each value
  bool value = false, percent = false, category = false, series = false;
  std::optional<XML::Token> place;  // ctr, inEnd, outEnd and so on
  FlowDmlRunProperties text;

  bool IsEmpty() const { return !value && !percent && !category && !series; }
};

struct ChartSeries {
  std::string name, number_format;
  std::vector<std::string> categories;
  std::vector<std::optional<double>> values, across, sizes;  // `across` and `sizes` only where points have them
  uint32_t fill = 0;
  ChartLine line;
  bool has_marks = false, is_smooth = false;
  double offset = 0;  // of slices from the middle, as a part of the radius
  std::map<uint32_t, uint32_t> point_fills;
  ChartLabels labels;

  uint32_t GetFill(uint32_t point) const {
    const auto own = point_fills.find(point);
    return own == point_fills.end() ? fill : own->second;
  }
};

struct ChartGroup {  // series that are drawn in one way
  enum class Kind : uint8_t { bars, lines, areas, slices, points, radar };
  enum class Stacking : uint8_t { none, sums, percent };

  Kind kind = Kind::bars;
  Stacking stacking = Stacking::none;
  bool lies = false;              // bars that grow to the right
  double gap = 1.5, overlap = 0;  // between the bars of two categories, and of one, in widths of a bar
  double first_angle = 0;         // of slices: degrees, clockwise from above
  double hole = 0;                // in their middle, as a part of the radius
  bool is_filled = false;         // a radar
  ChartLine high_low;             // from the least to the greatest value of each category
  std::vector<uint32_t> axes;     // ids
  std::vector<ChartSeries> series;
};

struct ChartPlace {  // parts of the chart's width and height
  double x = 0, y = 0, width = 0, height = 0;
  bool has_labels = false;  // the labels of axes are inside
};

struct ChartData {
  uint32_t fill = 0;
  ChartLine border;
  ChartText title;
  std::optional<XML::Token> legend;   // l, r, t, b or tr
  std::set<uint32_t> hidden_entries;  // of the legend
  FlowDmlRunProperties legend_text;
  std::optional<ChartPlace> plot;
  uint32_t plot_fill = 0;
  std::vector<ChartAxis> axes;
  std::vector<ChartGroup> groups;
};

// Charts with depth are read as flat ones, surfaces as bars of the same heights.
ChartData ReadChart(const XML::Node& chart_space, const opc::Part& part, const ColorContext& colors);

}  // namespace qox::OOXML
