/*
 * Draws a whole chart into a given size, from the frame to the labels of the data. A painter that
 * lives for one call keeps the room that is left in m_room: title and legend are measured first
 * and each takes its part, then the plot gets the rest. The kind of the first series decides
 * between the round charts, which draw themselves, and a plot with axes, which goes through
 * PlotFitter.
 */
#include "layout/paginate/charts/place/PlaceChart.h"

#include "layout/paginate/charts/axis/AxisSeries.h"
#include "layout/paginate/charts/parts/LegendBox.h"
#include "layout/paginate/charts/parts/PlotFitter.h"
#include "layout/paginate/charts/round/RoundCharts.h"

namespace qox::Layout {
namespace {

using Kind = ChartSeries::Kind;

class ChartPainter {
public:
  ChartPainter(PaginationRun& run, const Chart& chart, Vec size)
      : m_run(run), m_node(chart), m_chart(chart.model), m_size(size) {
    // Small charts get a smaller margin: with a padding of 120, a chart of 4000 by 2000 has
    // min(240, 200, 100) = 100.
    const Unit margin = std::min({2 * chart.model.padding, size.x / 20, size.y / 20});
    m_room = {margin, margin, size.x - 2 * margin, size.y - 2 * margin};
  }

  void Draw() {
    DrawFrame();
    // A chart without series still has its frame. What follows reads the first series, so it can't
    // run without one.
    if (m_chart.series.empty()) return;
    PlaceTitle();
    PlaceLegend();
    DrawPlot();
    // Title and legend were placed before the plot but are drawn after it, so they stay visible
    // where they lie above it.
    m_title.Draw(m_run, m_title_corner);
    if (m_legend) m_legend->Draw(m_run, m_legend_corner);
  }

private:
  void DrawFrame() {
    Shape frame;
    frame.AddRect({0, 0, m_size.x, m_size.y});
    SetFill(frame, m_node.model.fill);
    SetLine(frame, m_node.model.line);
    AddShape(m_run.drawing, std::move(frame));
  }

  void PlaceTitle() {
    const ChartTitle& title = m_node.model.title;
    // A title may use the width of the room and at most half the height of the chart.
    m_title = TitleBox(m_run, m_node, title, 0, {m_room.width, m_size.y / 2});
    if (m_title.IsEmpty()) return;
    const Vec size = m_title.GetSize();
    m_title_corner = m_title.FindCorner({m_room.x + (m_room.width - size.x) / 2, m_room.y}, m_size);
    // The room shrinks even if the title was moved elsewhere, unless it is meant to lie above the
    // plot.
    if (!title.lies_above) CutTop(size.y + m_node.model.padding);
  }

  void CutTop(Unit height) { m_room.y += height, m_room.height -= height; }

  void PlaceLegend() {
    if (!m_node.model.legend) return;
    using Side = ChartLegend::Side;
    const ChartLegend& legend = *m_node.model.legend;
    const bool is_flat = legend.side == Side::top || legend.side == Side::bottom;
    const auto scale = [](const std::optional<double>& part, Unit whole) {
      return static_cast<Unit>(std::lround(std::clamp(part.value_or(0), 0., 1.) * whole));
    };
    // A missing part becomes 0, which asks for nothing.
    const Vec wanted{scale(legend.place.width, m_size.x), scale(legend.place.height, m_size.y)};
    const Vec usual{is_flat ? m_room.width : m_room.width / 3, is_flat ? m_room.height / 2 : m_room.height};
    // A stated size can raise the usual limit but not lower it: 3000 usual and 5000 wanted give
    // 5000.
    m_legend.emplace(m_run, m_chart, Vec{std::max(usual.x, wanted.x), std::max(usual.y, wanted.y)}, wanted);
    if (m_legend->IsEmpty()) return;
    const Vec size = m_legend->GetSize();
    // The corner at which the legend touches the right and lower ends of the room; halfway between
    // the two ends it is centred.
    const Vec last{m_room.x + m_room.width - size.x, m_room.y + m_room.height - size.y};
    m_legend_corner = {is_flat                     ? (m_room.x + last.x) / 2
                       : legend.side == Side::left ? m_room.x
                                                   : last.x,
                       legend.side == Side::top || legend.side == Side::corner ? m_room.y
                       : legend.side == Side::bottom                           ? last.y
                                                                               : (m_room.y + last.y) / 2};
    // Has to come before KeepFree, which cuts the room by where the legend really stands.
    TakePlace(legend.place, size);
    if (!legend.lies_above) KeepFree(is_flat, size);
  }

  void TakePlace(const ChartPlace& place, Vec size) {
    const auto take = [](const std::optional<double>& part, Unit whole, Unit length, Unit& into) {
      if (part) into = std::max(std::min(static_cast<Unit>(std::lround(*part * whole)), whole - length), 0);
    };
    take(place.left, m_size.x, size.x, m_legend_corner.x);
    take(place.top, m_size.y, size.y, m_legend_corner.y);
  }

  // The plot ends where the legend begins, on the side that this is near to. One that stands in the middle was moved
  // there to lie above the plot.
  void KeepFree(bool is_flat, Vec size) {
    const Unit gap = m_node.model.padding;
    const auto cut = [gap](Unit begin, Unit length, Unit& place, Unit& room) {
      // The end is taken before place changes, so that the far side stays put. For a room from 100
      // to 4100, a legend at 3300 and a gap of 100, the room ends at 3200 and is 3100 long.
      const Unit end = place + room, middle = place + room / 2;
      if (begin + length < middle)
        place = std::max(begin + length + gap, place), room = end - place;
      else if (begin > middle)
        room = std::min(begin - gap, end) - place;
    };
    is_flat ? cut(m_legend_corner.y, size.y, m_room.y, m_room.height)
            : cut(m_legend_corner.x, size.x, m_room.x, m_room.width);
  }

  void DrawPlot() {
    const ChartPlace& place = m_node.model.plot;
    const auto scale = [](const std::optional<double>& part, Unit whole) {
      return static_cast<Unit>(std::lround(std::clamp(*part, 0., 1.) * whole));
    };
    // Round charts use a stated place just when all four parts are given; otherwise they get the
    // room that is left.
    RoundRoom room{m_size, m_room, place.left && place.top && place.width && place.height};
    if (room.is_stated)
      room.area = {scale(place.left, m_size.x), scale(place.top, m_size.y), scale(place.width, m_size.x),
                   scale(place.height, m_size.y)};
    switch (m_node.model.series.front().kind) {
      case Kind::pie:
      case Kind::ring:
        return DrawPie(m_run, m_chart, room);
      case Kind::sunburst:
        return DrawSunburst(m_run, m_chart, room);
      case Kind::radar:
        return DrawRadar(m_run, m_chart, room);
      default:
        break;
    }
    // Gets the room without the stated place, which it reads from the model itself, part by part.
    PlotFitter fitter(m_run, m_node, m_chart, m_size, m_room);
    if (!fitter.HasRoom()) return;
    // The order is that of the layers: ground and grid, series, axes, and the labels of the data
    // on top.
    fitter.DrawGround();
    DrawAxisSeries(m_run, m_chart, fitter.GetFrame());
    fitter.DrawAxes();
    DrawAxisLabels(m_run, m_chart, fitter.GetFrame());
  }

  PaginationRun& m_run;
  const Chart& m_node;
  const PreparedChart m_chart;
  const Vec m_size;
  // Read and cut by each step in turn, so the order of the calls in Draw matters.
  Area m_room;  // that is left
  TitleBox m_title;
  Vec m_title_corner, m_legend_corner;
  std::optional<LegendBox> m_legend;
};

}  // namespace

void DrawChart(PaginationRun& run, const Chart& chart, Vec size) {
  // A chart without width or height draws nothing, not even its frame.
  if (size.x > 0 && size.y > 0) ChartPainter(run, chart, size).Draw();
}

}  // namespace qox::Layout
