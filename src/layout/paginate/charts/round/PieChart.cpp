// The first series of a chart is its innermost ring. A pie shows only one.
#include "layout/paginate/charts/parts/ChartPaint.h"
#include "layout/paginate/charts/round/Circle.h"
#include "layout/paginate/charts/round/PieLabels.h"
#include "layout/paginate/charts/round/RoundCharts.h"

namespace qox::Layout {

namespace {

struct Circle {
  Point middle;
  double radius = 0;
};

// The labels point into m_rings, so the rings are declared before m_labels, and a Pie has to stay
// where it was built: the labels of a copy would still point into the first one. Fit comes before
// Draw, as it may also choose short lines for the labels.
class Pie {
public:
  Pie(PaginationRun& run, const PreparedChart& chart, std::vector<PieRing> rings, const RoundRoom& room)
      : m_chart(chart), m_rings(std::move(rings)), m_labels(run, chart, m_rings, room.chart) {}

  Circle Fit(Area area, bool is_stated) {
    const Point middle{area.x + area.width / 2.0, area.y + area.height / 2.0};
    // Slices that are pulled out reach past the radius: in an area of 8000 by 6000, one pulled out
    // by 0.25 leaves 3000 / 1.25 = 2400.
    const double most = std::min(area.width, area.height) / 2.0 / GetReach(m_rings);
    return {middle, is_stated ? most : m_labels.FindRadius(middle, area, most)};
  }

  void Draw(Drawing& drawing, const Circle& circle, Area room_for_labels) {
    if (!(circle.radius > 0)) return;
    DrawSlices(drawing, m_chart.model, m_rings, circle.middle, circle.radius);
    // Fit left the labels where its last try put them, and the caller may have changed the radius
    // since, so they are placed anew.
    m_labels.Arrange(circle.middle, circle.radius, room_for_labels);
    m_labels.KeepInside(room_for_labels);
    m_labels.Draw(drawing);
  }

private:
  const PreparedChart& m_chart;
  const std::vector<PieRing> m_rings;  // which the labels know
  PieLabels m_labels;
};

std::vector<PieRing> MakeRings(const PreparedChart& chart) {
  const bool has_rings = chart.series[0].model->kind == ChartSeries::Kind::ring;
  const size_t count = has_rings ? chart.series.size() : 1;
  // The rings share what the hole leaves: a hole of 50 with two series gives rings from 0.5 to
  // 0.75 and from 0.75 to 1.
  const double hole = has_rings ? std::clamp(chart.model.hole / 100, 0.0, 0.95) : 0, width = (1 - hole) / double(count);
  std::vector<PieRing> rings;
  for (size_t i = 0; i < count; ++i) {
    const ChartNumbers& values = chart.series[i].model->values;
    rings.push_back({&chart.series[i],
                     CutPie(*chart.series[i].model, values, chart.model.first_angle, SumSizes(values)),
                     hole + width * double(i), hole + width * double(i + 1)});
    if (i + 1 < count)  // only the outermost ring has room for it
      for (PieSlice& slice : rings.back().slices) slice.pulled_out = 0;
  }
  return rings;
}

// From the edges of the slice that stands for the second pie to where lines just touch that
void JoinPies(Drawing& drawing, const ChartLine& line, const Circle& first, const Circle& second, double half_sweep) {
  // The lower edge of the slice. One that sweeps more than 180 degrees is widest straight below
  // the middle, hence the limit of 90.
  const Point corner = first.middle + GetDirection(90 + std::min(half_sweep, 90.0)) * first.radius;
  const Point way = second.middle - corner;
  const double distance = Length(way);
  if (distance <= second.radius) return;
  // A touching line is square to the radius at the touch, so the cosine of the turn is radius /
  // distance: 300 at a distance of 600 gives 60 degrees. Nearer than the radius there is no such
  // line.
  const double turn = std::acos(second.radius / distance), angle = std::atan2(-way.y, -way.x) - turn;
  const Point touch = second.middle + Point{std::cos(angle), std::sin(angle)} * second.radius;
  Shape lines;
  for (const double side : {1, -1}) {  // the upper one is mirrored
    const auto mirror = [&](Point point) {
      return ToPlace({point.x, first.middle.y + side * (point.y - first.middle.y)});
    };
    lines.MoveTo(mirror(corner));
    lines.LineTo(mirror(touch));
  }
  SetLine(lines, line);
  AddShape(drawing, std::move(lines));
}

// W = 2 r + gap r + 2 size r, where r is the radius of the first pie.
void DrawSplitPie(PaginationRun& run, const PreparedChart& chart, const SplitPie& pies, const RoundRoom& room) {
  const PreparedSeries& series = chart.series[0];
  const ChartSplit& split = *chart.model.split;
  const double sum = SumSizes(pies.first), moved = std::abs(pies.first.back().value);
  // The slice for the second pie comes last, and this start centres it on 90, facing that pie.
  // With 20 of 100 moved, half_sweep is 36 and the slice runs from 54 to 126.
  const double half_sweep = sum > 0 ? moved / sum * 180 : 0, first_angle = 90 + half_sweep;
  const double gap = std::clamp(split.gap, 0.0, 500.0) / 100, size = std::clamp(split.size, 5.0, 200.0) / 100;
  // The first pie and half the gap. With a gap of 1 and a size of 0.75, a width of 9000 is 4.5
  // radii of 2000, and the left part gets 5000.
  const double part = (2 + gap / 2) / (2 + gap + 2 * size);
  Area left = room.area, right = room.area;
  left.width = static_cast<Unit>(room.area.width * part);
  right.x += left.width, right.width -= left.width;
  Pie main(run, chart, {{&series, CutPie(*series.model, pies.first, first_angle, sum)}}, room);
  // These slices fill a circle of their own, but their percentages are of the sum of both pies.
  Pie other(run, chart, {{&series, CutPie(*series.model, pies.second, first_angle, sum)}}, room);
  Circle first = main.Fit(left, room.is_stated), second = other.Fit(right, room.is_stated);
  const double unit = room.area.width / (2 + gap + 2 * size);
  first.radius = std::min({first.radius, unit, second.radius / size});
  second.radius = first.radius * size;
  JoinPies(run.drawing, chart.model.series_lines, first, second, half_sweep);
  main.Draw(run.drawing, first, left);
  other.Draw(run.drawing, second, right);
}

}  // namespace

void DrawPie(PaginationRun& run, const PreparedChart& chart, const RoundRoom& room) {
  if (chart.series.empty()) return;
  if (chart.model.split) {
    const SplitPie pies = Split(*chart.model.split, chart.series[0].model->values);
    if (!pies.second.empty()) return DrawSplitPie(run, chart, pies, room);
  }
  Pie pie(run, chart, MakeRings(chart), room);
  // A stated room fixes the radius whatever the labels need, so they may use the whole chart.
  const Area whole{0, 0, room.chart.x, room.chart.y};
  pie.Draw(run.drawing, pie.Fit(room.area, room.is_stated), room.is_stated ? whole : room.area);
}

}  // namespace qox::Layout
