// The axes of an old chart: up to two pairs, each with the groups of series that lie on them.
//
//   axis       16 bits: 0 across or of categories, 1 of values, 2 of series
//   range      least, most, major, minor, where the other axis crosses, as doubles; flags: 0 to 4 each is automatic, 5
//              logarithmic, then they are powers of ten; 6 reversed, 7 it crosses at the end
//   names      16 bits each: where the other axis crosses, names and ticks every so many; flags: 0 crosses between, 1
//              at the end, 2 reversed
//   tick       8 bits each: major, minor ticks, place of the names; at 24 flags: 5 turned as there is room; at 28
//              rotation
//   line       16 bits: 0 of the axis, 1 and 2 of major and minor ticks; the record behind it tells how it looks
#pragma once

#include "legacy/excel/chart/OldChartLook.h"

namespace qox::Legacy {

class OldAxes {
public:
  // `axes`: the record of a pair, the first or second one of a chart
  OldAxes(const ChartRecord& axes, uint32_t number, const OldChartLook& look);

  std::vector<uint32_t> GetIds() const;  // as groups name them
  void Put(XML::Tree& tree, const XML::Node& area) const;

private:
  enum Kind : uint16_t { e_across, e_values, e_series };
  uint32_t GetId(Kind kind) const { return m_number * 10 + kind + 1; }
  const XML::Node& PutAxis(XML::Tree& tree, const XML::Node& area, Kind kind, const ChartRecord* axis) const;
  void PutScale(XML::Tree& tree, const XML::Node& node, const ChartRecord* axis) const;
  void PutLook(XML::Tree& tree, const XML::Node& node, const ChartRecord& axis) const;
  void PutCrossing(XML::Tree& tree, const XML::Node& node, Kind kind) const;
  void PutTitle(XML::Tree& tree, const XML::Node& node, Kind kind) const;

  const ChartRecord& m_axes;
  const uint32_t m_number;
  const OldChartLook& m_look;
  const ChartRecord* m_found[3] = {};  // by their kinds
  bool m_has_points = false, m_lies = false, m_is_round = false;
};

}  // namespace qox::Legacy
