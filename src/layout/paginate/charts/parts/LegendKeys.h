// What a chart lists: the names of its series or of its categories, each with a key in their colours.
#pragma once

#include "layout/paginate/charts/data/PreparedChart.h"
#include "layout/paginate/charts/parts/ChartPaint.h"

namespace qox::Layout {

struct LegendKey {
  ChartFill fill = {};
  ChartLine line = {};
  ChartMarker marker = {};
  bool is_line = false;  // else a box
};

struct LegendEntry {
  std::string text;
  LegendKey key = {};
};

LegendKey GetKey(const ChartSeries& series);
// `most`: further ones would have no room. Those that the file hides are left out.
std::vector<LegendEntry> ListEntries(const PreparedChart& chart, size_t most);

// Lines are longer than boxes, which are squares.
Unit GetKeyWidth(bool is_line, Unit text_size);
void DrawKey(Drawing& drawing, const LegendKey& key, Unit text_size, Point middle);

}  // namespace qox::Layout
