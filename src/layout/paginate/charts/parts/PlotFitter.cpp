/*
 * Settles how large the plot can be, then draws its ground and its axes. The constructor does all
 * the fitting in a fixed order: the stated place, the scales, the texts, titles and data table,
 * and last the repeated tries of Fit, which leave the result in m_frame. The drawing methods read
 * that frame and the texts as they were last fitted, so HasRoom should be asked before they are
 * called. DrawGround belongs below the series and DrawAxes above them. Positions along and across
 * the axes are parts of the plot from 0 to 1 until m_frame turns them into places.
 */
#include "layout/paginate/charts/parts/PlotFitter.h"

#include <algorithm>

namespace qox::Layout {
namespace {

// The result may have a negative width or height when the sides need more than there is; Fit stops
// on that.
Area Shrink(Area room, const Sides<Unit>& by) {
  const Unit left = by[Direction::left], up = by[Direction::up];
  return {room.x + left, room.y + up, room.width - left - by[Direction::right], room.height - up - by[Direction::down]};
}

// What lies in both
Area Cut(Area one, Area other) {
  // Areas that don't meet give a negative size: 0 to 10 and 20 to 30 give 10 - 20 = -10. HasRoom
  // counts that as no room.
  const Unit left = std::max(one.x, other.x), top = std::max(one.y, other.y);
  return {left, top, std::min(one.x + one.width, other.x + other.width) - left,
          std::min(one.y + one.height, other.y + other.height) - top};
}

bool IsFar(Direction side) { return side == Direction::right || side == Direction::down; }

}  // namespace

PlotFitter::PlotFitter(PaginationRun& run, const Chart& chart, const PreparedChart& prepared, Vec size, Area room)
    : m_run(run), m_node(chart), m_chart(prepared), m_size(size), m_room(room) {
  // Changes just the parameter. m_room keeps what title and legend left, which later limits the
  // axis titles.
  room = FindStatedPlot(room);
  m_frame.size = size;
  MakeScales(room);
  MakeAxes();
  Fit(room);
}

Area PlotFitter::FindStatedPlot(Area room) const {
  const ChartPlace& place = m_chart.model.plot;
  const auto take = [](const std::optional<double>& part, Unit whole, Unit& into) {
    // Parts are of the whole chart, not of the room: 0.25 of 8000 is 2000. A missing part leaves
    // the value of the room.
    if (part) into = static_cast<Unit>(std::lround(std::clamp(*part, 0., 1.) * whole));
  };
  take(place.left, m_size.x, room.x), take(place.top, m_size.y, room.y);
  take(place.width, m_size.x, room.width), take(place.height, m_size.y, room.height);
  // A plot that would pass the right or lower edge is moved back before anything is cut: at 7000
  // with a width of 4000 in a chart of 10000 it goes to 6000.
  room.x = std::max(std::min(room.x, m_size.x - room.width), 0);
  room.y = std::max(std::min(room.y, m_size.y - room.height), 0);
  return Cut(room, {0, 0, m_size.x, m_size.y});
}

// Their steps don't change when labels take some of the room.
void PlotFitter::MakeScales(Area room) {
  constexpr double kUpright = 1.2, kFlat = 2.8;  // lines of text that a label and the gap beside it take
  for (size_t i = 0; i < m_chart.axes.size(); ++i) {
    const PreparedAxis& axis = m_chart.axes[i];
    const Unit line = GetLineHeight(m_run, GetChartFormat(m_run, m_chart.model, axis.model->style));
    // Labels of an upright axis stand above each other and need little more than their line; those
    // of a flat one stand side by side and need more. A line of 240 gives 288 and 672.
    const auto label = static_cast<Unit>(line * (axis.is_upright ? kUpright : kFlat));
    m_frame.scales.emplace_back(axis, std::max(GetAxisLength(i, room), 0), std::max(label, 1));
  }
}

void PlotFitter::MakeAxes() {
  m_axes.resize(m_chart.axes.size());
  for (size_t i = 0; i < m_axes.size(); ++i) {
    const PreparedAxis& axis = m_chart.axes[i];
    // An axis whose kind still has its default value counts as unused and gets no labels, title or
    // table.
    const bool is_used = axis.kind != ChartSeries::Kind{};
    // The first used axis with categories gets the table. This comes before the test of is_shown,
    // so a hidden axis can have one too.
    if (m_chart.model.table && axis.model->has_categories && is_used && !m_table) {
      m_table.emplace(m_run, m_chart, axis, m_size.x / 3);
      // The table stands below the plot. If the categories run upright, it is therefore tied to
      // their partner, the flat axis.
      m_table_axis = axis.is_upright ? axis.partner : i;
    }
    if (!axis.model->is_shown || !is_used) continue;
    // The table already shows the names of the categories. A flat axis without categories keeps
    // its labels and has the table beneath them.
    if (axis.model->labels != ChartAxis::Labels::none && !(IsTabled(i) && axis.model->has_categories))
      m_axes[i].texts = std::make_unique<AxisTexts>(m_run, m_chart, axis, m_frame.scales[i]);
    if (axis.model->title.box == 0) continue;
    // A title may run along the axis for the whole room or half the chart, whichever is more, but
    // takes at most a fifth of the chart across it.
    const Vec longest{std::max(m_room.width, m_size.x / 2), std::max(m_room.height, m_size.y / 2)};
    const Vec most = axis.is_upright ? Vec{m_size.x / 5, longest.y} : Vec{longest.x, m_size.y / 5};
    m_axes[i].title = TitleBox(m_run, m_node, axis.model->title, axis.is_upright ? -90 : 0, most);
  }
}

bool PlotFitter::IsTabled(size_t axis) const { return m_table && axis == m_table_axis; }

double PlotFitter::FindLine(size_t axis) const {
  const PreparedAxis& own = m_chart.axes[axis];
  // An axis stands at a value of its partner, so its place is read from the partner's scale.
  return FindCrossing(own, m_chart.axes[own.partner], m_frame.scales[own.partner]);
}

double PlotFitter::FindLabelEdge(size_t axis) const {
  const PreparedAxis& own = m_chart.axes[axis];
  // Labels that don't follow the axis begin at the edge of the plot on their side: 1 for right and
  // down, 0 for left and up.
  return own.model->labels == ChartAxis::Labels::beside_axis ? FindLine(axis) : IsFar(own.side) ? 1 : 0;
}

// What stands around the plot, if it is as large as this
Sides<Unit> PlotFitter::Measure(Area plot) {
  // Each call also fits the texts and the table to this plot, and they stay that way. The last
  // call from Fit thus decides how they are drawn.
  Sides<Unit> around, overhang;
  for (size_t i = 0; i < m_axes.size(); ++i) {
    const PreparedAxis& axis = m_chart.axes[i];
    const Unit across = axis.is_upright ? plot.width : plot.height;
    Unit depth = 0;
    if (AxisTexts* texts = m_axes[i].texts.get()) {
      texts->Fit(GetAxisLength(i, plot), (axis.is_upright ? m_size.x : m_size.y) * 2 / 5);
      // The part of the plot between the start of the labels and the edge on their side. Labels
      // use up that part first: on the left, with an edge of 0.25, a width of 4000 and a depth of
      // 1500, just 500 stand outside.
      const double edge = FindLabelEdge(i), inside = IsFar(axis.side) ? 1 - edge : edge;
      depth = std::max(texts->GetDepth() - static_cast<Unit>(inside * std::max(across, 0)), 0);
      const Direction begin = axis.is_upright ? Direction::up : Direction::left;
      const Direction end = axis.is_upright ? Direction::down : Direction::right;
      // Labels at the ends of an axis reach past it, onto the sides next to its own. Such
      // overhangs can share the same strip, so the largest counts, not the sum.
      overhang[begin] = std::max(overhang[begin], texts->GetOverhang(false));
      overhang[end] = std::max(overhang[end], texts->GetOverhang(true));
    }
    const Vec title = m_axes[i].title.GetSize();
    // A title with a place of its own takes no room from the plot.
    if (!m_axes[i].title.IsEmpty() && axis.model->title.place.IsOpen())
      depth += (axis.is_upright ? title.x : title.y) + m_chart.model.padding / 2;
    // Added up, because axes on one side stand one beyond the other.
    around[axis.side] += depth;
  }
  if (m_table) {
    m_table->Fit(plot.width);
    around[Direction::down] += m_table->GetHeight();
    // The names of the table stand below the labels of a left axis, so the wider of the two is
    // enough.
    around[Direction::left] = std::max(around[Direction::left], m_table->GetNameWidth());
  }
  for (size_t side = 0; side < 4; ++side) around.of[side] = std::max(around.of[side], overhang.of[side]);
  return around;
}

// A plot with a stated place only makes room for what would leave the chart.
Sides<Unit> PlotFitter::FindExcess(const Sides<Unit>& around, Area plot) const {
  // What already lies between the plot and each edge of the chart. With 900 needed and 600 free,
  // the excess is 300.
  const Sides<Unit> free{{plot.x, plot.y, m_size.x - plot.x - plot.width, m_size.y - plot.y - plot.height}};
  Sides<Unit> excess;
  for (size_t side = 0; side < 4; ++side) excess.of[side] = std::max(around.of[side] - free.of[side], 0);
  return excess;
}

// From the sixth try on the plot only shrinks, so that it comes to rest.
void PlotFitter::Fit(Area room) {
  constexpr int kMostTries = 10, kFreeTries = 5;
  // A place that includes the labels is treated like a free room, from which the labels are taken.
  const bool is_stated = !m_chart.model.plot.IsOpen() && !m_chart.model.plot_has_labels;
  Area plot = room;
  for (int i = 0; i < kMostTries; ++i) {
    const Sides<Unit> around = Measure(plot);
    // Shrinks the first room, not the last plot, so that the plot can grow again when its labels
    // turn out smaller on the next try.
    Area next = Shrink(room, is_stated ? FindExcess(around, room) : around);
    if (i >= kFreeTries) next = Cut(next, plot);
    // Stores the new plot and compares it with the one just measured. If they are equal, another
    // try would change nothing. Without a rest, the result of the last try is used.
    if (std::exchange(plot, next) == next || plot.width <= 0 || plot.height <= 0) break;
  }
  m_frame.plot = plot;
}

Vec PlotFitter::FindBegin(size_t axis, double across) const {
  const Area& plot = m_frame.plot;
  // The upper end of an upright axis or the left end of a flat one, at this part across the plot.
  return m_chart.axes[axis].is_upright ? ToPlace({plot.x + across * plot.width, double(plot.y)})
                                       : ToPlace({double(plot.x), plot.y + across * plot.height});
}

void PlotFitter::DrawGround() {
  Shape ground;
  ground.AddRect(m_frame.plot);
  SetFill(ground, m_chart.model.plot_fill);
  AddShape(m_run.drawing, ground);
  // The small grid is drawn for all axes first, so that no small line covers a main one.
  for (size_t i = 0; i < m_axes.size(); ++i)
    if (m_chart.axes[i].model->small_grid.IsSeen())
      DrawGrid(i, m_frame.scales[i].GetSmallTicks(), m_chart.axes[i].model->small_grid);
  for (size_t i = 0; i < m_axes.size(); ++i)
    if (m_chart.axes[i].model->grid.IsSeen()) DrawGrid(i, m_frame.scales[i].GetTicks(), m_chart.axes[i].model->grid);
  // The same shape is drawn again as an outline above the grid; with its fill it would hide the
  // grid.
  ground.fill = 0, ground.fill_gradient = nullptr;
  SetLine(ground, m_chart.model.plot_line);
  AddShape(m_run.drawing, std::move(ground));
}

// Where marks are seen: those of very many categories would only blacken the axis.
std::vector<double> PlotFitter::ListMarks(size_t axis, const std::vector<AxisTick>& ticks) const {
  constexpr double kNearest = 20, kRounding = 1e-6;
  const ChartAxis& model = *m_chart.axes[axis].model;
  const double length = GetAxisLength(axis, m_frame.plot);
  std::vector<double> places;
  // The step applies to categories alone: with marks_every at 3 the ticks 0, 3 and 6 are tried.
  // Zero is raised to 1, or the loop would not end.
  for (size_t i = 0; i < ticks.size(); i += model.has_categories ? std::max(model.marks_every, 1u) : 1) {
    const double place = ticks[i].place;
    // Leaves some slack for rounding, so that marks at the very ends of the axis aren't lost.
    const bool is_on_axis = place > -kRounding && place < 1 + kRounding;
    // Measured from the last mark that was kept, not from the last tick: ticks 12 apart leave
    // marks at 0, 24 and 48.
    if (is_on_axis && (places.empty() || std::abs(place - places.back()) * length > kNearest)) places.push_back(place);
  }
  return places;
}

// All lines of a grid are one shape.
void PlotFitter::DrawGrid(size_t axis, const std::vector<AxisTick>& ticks, const ChartLine& line) {
  const bool is_upright = m_chart.axes[axis].is_upright;
  Shape grid;
  for (const double place : ListMarks(axis, ticks)) {
    // Grid lines run across their axis, so those of an upright axis are flat and go from 0 to 1
    // along the other direction.
    grid.MoveTo(ToPlace(m_frame.Find(is_upright ? Point{0, place} : Point{place, 0})));
    grid.LineTo(ToPlace(m_frame.Find(is_upright ? Point{1, place} : Point{place, 1})));
  }
  SetLine(grid, line);
  AddShape(m_run.drawing, std::move(grid));
}

void PlotFitter::DrawTicks(size_t axis, const std::vector<AxisTick>& ticks, ChartTicks kind, double length) {
  const PreparedAxis& own = m_chart.axes[axis];
  if (kind == ChartTicks::none) return;
  const double outwards = IsFar(own.side) ? length : -length;
  // Other kinds than inside and outside reach both ways. For a left axis with a length of 80,
  // outside runs from -80 to 0 and inside from 0 to 80.
  const double from = kind == ChartTicks::inside ? 0 : outwards, to = kind == ChartTicks::outside ? 0 : -outwards;
  const double line = FindLine(axis);
  Shape marks;
  for (const double place : ListMarks(axis, ticks)) {
    const Point at = m_frame.Find(own.is_upright ? Point{line, place} : Point{place, line});
    marks.MoveTo(ToPlace(at + (own.is_upright ? Point{from, 0} : Point{0, from})));
    marks.LineTo(ToPlace(at + (own.is_upright ? Point{to, 0} : Point{0, to})));
  }
  SetLine(marks, own.model->line);
  AddShape(m_run.drawing, std::move(marks));
}

// Labels and titles of several axes on one side stand one beyond the other.
void PlotFitter::DrawAxes() {
  // What earlier axes have used on each side, counted outwards from the plot. The order of the
  // axes is thus the order in which they are stacked.
  Sides<Unit> taken;
  Unit above_table = 0;
  for (size_t i = 0; i < m_axes.size(); ++i) {
    const PreparedAxis& axis = m_chart.axes[i];
    if (!axis.model->is_shown || axis.kind == ChartSeries::Kind{}) continue;
    const double text = GetChartFormat(m_run, m_chart.model, axis.model->style).size;
    if (axis.model->small_ticks != ChartTicks::none)
      DrawTicks(i, m_frame.scales[i].GetSmallTicks(), axis.model->small_ticks, text / 5);
    DrawTicks(i, m_frame.scales[i].GetTicks(), axis.model->ticks, text / 3);
    const double line = FindLine(i);
    DrawLine(m_run.drawing, m_frame.Find(axis.is_upright ? Point{line, 0} : Point{0, line}),
             m_frame.Find(axis.is_upright ? Point{line, 1} : Point{1, line}), axis.model->line);
    Unit& away = taken[axis.side];
    if (const AxisTexts* texts = m_axes[i].texts.get()) {
      const double edge = FindLabelEdge(i), inside = IsFar(axis.side) ? 1 - edge : edge;
      // Labels at the edge of the plot move out past earlier axes. Those that begin within the
      // plot stay with their line.
      const Unit moved = inside == 0 ? away : 0, outwards = IsFar(axis.side) ? moved : -moved;
      const Vec begin = FindBegin(i, edge) + (axis.is_upright ? Vec{outwards, 0} : Vec{0, outwards});
      texts->Draw(m_run.drawing, begin, GetAxisLength(i, m_frame.plot));
      const double across = axis.is_upright ? m_frame.plot.width : m_frame.plot.height;
      away += std::max(texts->GetDepth() - static_cast<Unit>(inside * across), 0);
    }
    // Notes where the table begins, below the labels of this axis, and then reserves its height,
    // so that the title comes beneath the table.
    if (IsTabled(i) && axis.side == Direction::down) above_table = away, away += m_table->GetHeight();
    DrawTitle(i, away);
    if (const Vec title = m_axes[i].title.GetSize(); !m_axes[i].title.IsEmpty())
      away += (axis.is_upright ? title.x : title.y) + m_chart.model.padding / 2;
  }
  if (m_table) m_table->Draw(m_run.drawing, FindBegin(m_table_axis, 1) + Vec{0, above_table});
}

// In the middle of its axis. One that is longer ends where title and legend begin.
void PlotFitter::DrawTitle(size_t axis, Unit away) {
  const TitleBox& title = m_axes[axis].title;
  if (title.IsEmpty()) return;
  const Area& plot = m_frame.plot;
  const Vec size = title.GetSize();
  const Unit gap = away + m_chart.model.padding / 2;
  const auto find_middle = [](Unit begin, Unit room, Unit length, Unit least, Unit all) {
    // Centres on the plot but stays within the room; a title longer than the room begins where the
    // room does. For a plot at 1000 with a length of 2000, a title of 4000 would begin at 0 and is
    // moved to a room that begins at 200.
    return std::max(std::min(begin + (room - length) / 2, least + all - length), least);
  };
  const Vec middle{find_middle(plot.x, plot.width, size.x, m_room.x, m_room.width),
                   find_middle(plot.y, plot.height, size.y, m_room.y, m_room.height)};
  const Direction side = m_chart.axes[axis].side;
  const Vec corner = side == Direction::left    ? Vec{plot.x - gap - size.x, middle.y}
                     : side == Direction::right ? Vec{plot.x + plot.width + gap, middle.y}
                     : side == Direction::up    ? Vec{middle.x, plot.y - gap - size.y}
                                                : Vec{middle.x, plot.y + plot.height + gap};
  // A place that the title states itself replaces this corner, separately for each direction.
  title.Draw(m_run, title.FindCorner(corner, m_size));
}

}  // namespace qox::Layout
