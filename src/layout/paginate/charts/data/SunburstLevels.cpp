/*
 * Builds a tree of segments from runs of values, then flattens it into one list per ring. Building
 * groups, numbers and colours the segments in the order of the data, and only then sorts them.
 * Flattening needs the whole sum first, as it turns values into parts of it and hands places and
 * fills down to the next ring.
 */
#include "layout/paginate/charts/data/SunburstLevels.h"

#include "layout/elements/charts/ChartColors.h"

namespace qox::Layout {

namespace {

struct Node {
  SunburstSegment segment;
  uint32_t number = 0;  // among those with a name, as the data have them
  std::vector<Node> parts;
};

class SunburstTree {
public:
  SunburstTree(const ChartModel& chart, const ChartSeries& series, const ChartAxis& axis)
      : m_chart(chart), m_series(series), m_names(axis.names) {
    std::vector<Node> nodes = Build(0, 0, series.values.size());
    for (const Node& node : nodes) m_sum += node.segment.value;
    m_levels.resize(m_names.size());
    if (m_sum > 0) Flatten(nodes, 0, 0);
  }
  std::vector<std::vector<SunburstSegment>> Take() { return std::move(m_levels); }

private:
  // The file has the finest names first.
  const std::string& GetName(size_t level, uint32_t point) const {
    static const std::string none;
    const ChartName* name = FindPoint(m_names[m_names.size() - 1 - level], point);
    return name ? name->text : none;
  }

  // Makes the segments of one level from the values in [first, end), and calls itself for the
  // parts of each. The last level joins nothing, so equal names stay apart there.
  std::vector<Node> Build(size_t level, size_t first, size_t end) {
    std::vector<Node> nodes;
    if (level >= m_names.size()) return nodes;
    const bool is_last = level + 1 == m_names.size();
    for (size_t i = first; i < end;) {
      const ChartNumber& value = m_series.values[i];
      const size_t begin = i++;
      // A segment cannot begin with such a value. Within a run it counts as 0, so a segment is as
      // large as its parts together.
      if (value.value <= 0) continue;
      Node node;
      node.segment = {
          .value = value.value, .begin = 0, .name = GetName(level, value.point), .point = value.point, .fill = {}};
      while (!is_last && i < end && GetName(level, m_series.values[i].point) == node.segment.name)
        node.segment.value += std::max(m_series.values[i++].value, 0.0);
      // Numbers run on through all levels, a segment before its parts. They must be given before
      // the sort, since the file's own fills are looked up by them.
      if (!node.segment.name.empty()) node.number = ++m_named;
      if (level == 0) node.segment.fill = {GetPointColor(m_chart, m_colored++), {}};
      node.parts = Build(level + 1, begin, i);
      nodes.push_back(std::move(node));
    }
    std::ranges::stable_sort(nodes, std::greater(), [](const Node& node) { return node.segment.value; });
    return nodes;
  }

  // Values 3 and 1 under A and 4 under B have the sum 8: A takes 0 to 0.5 and B 0.5 to 1, while
  // the parts of A begin at 0 and 0.375.
  void Flatten(std::vector<Node>& nodes, size_t level, double begin) {
    for (Node& node : nodes) {
      SunburstSegment& segment = node.segment;
      const ChartPoint* own = node.number > 0 ? FindPoint(m_series.own, node.number - 1) : nullptr;
      if (own && own->fill) segment.fill = *own->fill;
      segment.begin = begin, segment.sum = segment.value, segment.value /= m_sum;
      begin += segment.value;
      // The parts get the fill before the call below, where one of their own can still replace it.
      for (Node& part : node.parts) part.segment.fill = segment.fill;
      Flatten(node.parts, level + 1, segment.begin);
      // Moved last, as the parts needed its beginning.
      m_levels[level].push_back(std::move(segment));
    }
  }

  const ChartModel& m_chart;
  const ChartSeries& m_series;
  const std::vector<ChartNames>& m_names;
  uint32_t m_named = 0, m_colored = 0;
  double m_sum = 0;
  std::vector<std::vector<SunburstSegment>> m_levels;
};

}  // namespace

std::vector<std::vector<SunburstSegment>> BuildSunburstLevels(const PreparedChart& chart) {
  const PreparedSeries& series = chart.series[0];
  return SunburstTree(chart.model, *series.model, *chart.axes[series.along].model).Take();
}

}  // namespace qox::Layout
