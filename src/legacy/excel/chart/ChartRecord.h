// The records of a chart in an old Excel file, as a tree: what stands between `open` and `close` belongs to the record
// in front of it.
#pragma once

#include <vector>

#include "legacy/excel/file/Biff.h"

namespace qox::Legacy {

namespace ChartId {
enum : uint16_t {
  label_more = 0x086B,
  layout = 0x089D,
  plot_layout = 0x08A7,
  chart = 0x1002,
  series = 0x1003,
  format = 0x1006,
  line = 0x1007,
  marker = 0x1009,
  area = 0x100A,
  pie_format = 0x100B,
  attached_label = 0x100C,
  text = 0x100D,
  group = 0x1014,
  legend = 0x1015,
  bars = 0x1017,
  lines = 0x1018,
  pie = 0x1019,
  areas = 0x101A,
  points = 0x101B,
  axis = 0x101D,
  tick = 0x101E,
  value_range = 0x101F,
  category_range = 0x1020,
  axis_line = 0x1021,
  usual_text = 0x1024,
  label = 0x1025,
  font = 0x1026,
  link = 0x1027,
  frame = 0x1032,
  open = 0x1033,
  close = 0x1034,
  plot_area = 0x1035,
  depth = 0x103A,
  radar = 0x103E,
  surface = 0x103F,
  filled_radar = 0x1040,
  axes = 0x1041,
  legend_entry = 0x1043,
  properties = 0x1044,
  group_of_series = 0x1045,
  parent_series = 0x104A,
  trendline = 0x104B,
  number_format = 0x104E,
  place = 0x104F,
  text_runs = 0x1050,
  source = 0x1051,
  series_look = 0x105D,
  two_pies = 0x1061,
  dates = 0x1062,
  category_labels = 0x0856,
  data_table = 0x1063,
  stored_values = 0x1065,
  drawn_fill = 0x1066,
};
}  // namespace ChartId

struct ChartRecord {
  Biff record;
  std::vector<ChartRecord> children;

  const ChartRecord* Child(uint16_t id) const;  // the first one; null: there is none
  std::vector<const ChartRecord*> Children(uint16_t id) const;
  template <class Number>
  Number Get(size_t offset) const {
    return ByteFields(record.body).Get<Number>(offset);
  }
};

// The whole part as one record that isn't in the file
ChartRecord ReadChart(Bytes records);

}  // namespace qox::Legacy
