// The series of an old chart, group by group: those of a group are drawn in one way, on the same axes.
//
//   series      four sources, a format for all and one for each point with its own, the number of its group or, for a
//               trendline, of its series from 1 on
//   format      16 bits each: point, 0xFFFF: all; series
//   group       16 bytes, flags: 0 each point in a colour of its own; then what draws it
//   trendline   8 bits kind, 8 bits order, a double, 8 bits: shows its formula, and how good it is; two doubles
#pragma once

#include "legacy/excel/chart/OldChartData.h"
#include "legacy/excel/chart/OldChartLook.h"
#include "legacy/excel/chart/series/GroupKind.h"

namespace qox::Legacy {

class OldChartGroups {
public:
  OldChartGroups(const ChartRecord& chart, OldChartData& data, const OldChartLook& look);

  // The element for a group into c:plotArea; `number` counts those of the chart.
  void Put(XML::Tree& tree, const XML::Node& area, const ChartRecord& group, uint32_t number,
           const std::vector<uint32_t>& axes);

private:
  void PutSeries(XML::Tree& tree, const XML::Node& node, const ChartRecord& group, const GroupKind& kind,
                 uint32_t number);
  void PutLook(XML::Tree& tree, const XML::Node& node, const ChartRecord& group, const GroupKind& kind,
               uint32_t number);
  void PutPoints(XML::Tree& tree, const XML::Node& node, const ChartRecord& group, const GroupKind& kind,
                 uint32_t number);
  void PutLabels(XML::Tree& tree, const XML::Node& node, const ChartRecord& format, uint32_t number) const;
  void PutLabel(XML::Tree& tree, const XML::Node& node, const ChartRecord& label, bool is_of_point) const;
  void PutTrendline(XML::Tree& tree, const XML::Node& node, const ChartRecord& series) const;
  ChartRecord GetFormat(uint32_t series, const ChartRecord& group) const;

  const std::vector<const ChartRecord*> m_series;
  OldChartData& m_data;
  const OldChartLook& m_look;
  std::map<uint32_t, std::vector<const ChartRecord*>> m_labels;  // by series
  std::map<uint32_t, const ChartRecord*> m_trendlines;           // likewise
};

}  // namespace qox::Legacy
