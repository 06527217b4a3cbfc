#include "ooxml/drawing/charts/build/ChartBuilder.h"

#include "base/core/Exception.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/c.h"
#include "ooxml/drawing/charts/ChartCanvas.h"
#include "ooxml/drawing/charts/ChartPlot.h"
#include "ooxml/drawing/charts/ChartShapes.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;
using Layout::Justification;
using Room = ChartCanvas::Room;

constexpr double kGap = 5 * Layout::kUnitsPerPoint;  // around each part of a chart

Room Shrink(Room room, double by) {
  return {room.x + by, room.y + by, std::max(room.width - 2 * by, 1.0), std::max(room.height - 2 * by, 1.0)};
}

Room CutTop(Room& room, double height) {
  height = std::min(height, room.height / 2);
  const Room cut{room.x, room.y, room.width, height};
  room.y += height, room.height -= height;
  return cut;
}

struct LegendEntry {
  std::string text;
  uint32_t fill;
};

// Slices have names of their own, all else is named by its series. Those that stand on each other have their names in
// the same order.
std::vector<LegendEntry> FindEntries(const ChartData& chart) {
  const bool is_beside = chart.legend != tok::t && chart.legend != tok::b;
  std::vector<LegendEntry> entries;
  uint32_t number = 0;
  const auto add = [&](const std::string& text, uint32_t fill) {
    if (!chart.hidden_entries.contains(number++)) entries.push_back({text, fill});
  };
  for (const ChartGroup& group : chart.groups) {
    if (group.kind == ChartGroup::Kind::slices) {
      const ChartSeries& first = group.series.front();
      for (uint32_t i = 0; i < first.values.size(); ++i)
        add(i < first.categories.size() ? first.categories[i] : std::to_string(i + 1), first.GetFill(i));
    } else {
      const auto first = static_cast<ptrdiff_t>(entries.size());
      for (const ChartSeries& series : group.series) add(series.name, series.fill);
      if (is_beside && group.stacking != ChartGroup::Stacking::none && !group.lies)
        std::reverse(entries.begin() + first, entries.end());
    }
  }
  return entries;
}

class Legend {
public:
  Legend(const ChartData& chart, ChartCanvas& canvas)
      : m_entries(FindEntries(chart)), m_format(chart.legend_text), m_canvas(canvas), m_line(GetLineHeight(m_format)) {
    for (const LegendEntry& entry : m_entries)
      m_width = std::max(m_width, GuessSize(entry.text, m_format).x + 2 * m_line);
  }

  // Takes its room away from that of the chart.
  void Draw(XML::Token side, Room& room) const {
    if (m_entries.empty()) return;
    if (side == tok::t || side == tok::b) return DrawRows(side == tok::t, room);
    const double width = std::min(m_width, room.width / 2);
    std::vector<double> heights;  // of those that have room
    double whole = 0;
    for (const LegendEntry& entry : m_entries) {
      const double lines = std::ceil(GuessSize(entry.text, m_format).x / std::max(width - m_line, 1.0));
      const double height = std::min(std::max(lines, 1.0) * m_line, std::max(room.height, m_line));
      if (!heights.empty() && whole + height > room.height) break;
      heights.push_back(height), whole += height;
    }
    Room line{side == tok::l ? room.x : room.x + room.width - width,
              side == tok::tr ? room.y : room.y + (room.height - whole) / 2, width, m_line};
    for (size_t i = 0; i < heights.size(); line.y += heights[i++]) {
      line.height = heights[i];
      DrawEntry(m_entries[i], line);
    }
    if (side == tok::l) room.x += width + kGap;
    room.width -= width + kGap;
  }

private:
  void DrawRows(bool is_above, Room& room) const {
    const auto in_row = static_cast<size_t>(std::clamp(room.width / m_width, 1.0, double(m_entries.size())));
    const size_t rows =
        std::min<size_t>((m_entries.size() + in_row - 1) / in_row, std::max(1.0, room.height / 2 / m_line));
    const double height = double(rows) * m_line;
    const double top = is_above ? room.y : room.y + room.height - height;
    for (size_t i = 0; i < std::min(m_entries.size(), rows * in_row); ++i) {
      const size_t row = i / in_row, count = std::min(in_row, m_entries.size() - row * in_row);
      const double width = std::min(m_width, room.width), left = room.x + (room.width - double(count) * width) / 2;
      DrawEntry(m_entries[i], {left + double(i % in_row) * width, top + double(row) * m_line, width, m_line});
    }
    if (is_above) room.y += height + kGap;
    room.height -= height + kGap;
  }

  void DrawEntry(const LegendEntry& entry, const Room& room) const {
    const double key = m_line / 2;
    m_canvas.FillRoom({room.x + key / 2, room.y + (m_line - key) / 2, key, key}, entry.fill);
    m_canvas.Write(entry.text, m_format, {room.x + 2 * key, room.y, room.width - 2 * key, room.height},
                   Justification::start);
  }

  const std::vector<LegendEntry> m_entries;
  const FlowDmlRunProperties& m_format;
  ChartCanvas& m_canvas;
  const double m_line;
  double m_width = 0;
};

}  // namespace

void BuildChart(opc::Part& part, const iDrawingHost& host, Layout::Canvas& into) {
  const XML::Node* space = part.Content().Root().Child(XML::c::el::chartSpace);
  QOX_REQUIRE(space, "charts of this kind aren't drawn");
  const ChartData chart = ReadChart(*space, part, host.GetColors());
  ChartCanvas canvas(part, host, into);
  const Room whole{0, 0, double(into.size.x), double(into.size.y)};
  canvas.FillRoom(whole, chart.fill, chart.border);
  Room room = Shrink(whole, 2 * kGap);
  if (!chart.title.IsEmpty()) {
    canvas.Write(chart.title, CutTop(room, GetHeight(chart.title, room.width)));
    CutTop(room, kGap);
  }
  if (chart.legend) Legend(chart, canvas).Draw(*chart.legend, room);
  DrawPlot(chart, whole, room, canvas);
  DrawChartShapes(*space, part, host, into);
}

}  // namespace qox::OOXML
