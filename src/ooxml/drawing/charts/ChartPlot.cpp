/*
 * Draws the middle of a chart: the grid, the data, and the axes with their labels and titles.
 * Slices and radars go to functions of their own, while the other groups share one AxisPlot, so
 * that several of them can stand on the same axes. Its constructor stacks the series, gives a
 * group its two axes and measures their scales; Draw then settles the room that the drawing
 * methods read. A value first becomes a place from 0 to 1 on its axis, and At turns two such
 * places into a point of the canvas.
 */
#include "ooxml/drawing/charts/ChartPlot.h"

#include "io/schema/office/Tokens.h"
#include "ooxml/drawing/charts/ChartRadar.h"
#include "ooxml/drawing/charts/ChartSlices.h"
#include "ooxml/drawing/charts/ChartStack.h"
#include "ooxml/drawing/charts/ChartTexts.h"
#include "ooxml/drawing/charts/PlacedAxis.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;
using Kind = ChartGroup::Kind;
using Layout::Justification;
using Room = ChartCanvas::Room;
using Stacking = ChartGroup::Stacking;

bool IsRound(const ChartGroup& group) { return group.kind == Kind::slices || group.kind == Kind::radar; }

// Begins inside out, so `least > most` tells that nothing was added; Measure and DrawHighLow both
// rely on this. `least_above_zero` stays INFINITY while no value is above zero.
struct Range {
  double least = INFINITY, most = -INFINITY, least_above_zero = INFINITY;
  void Add(double value) {
    least = std::min(least, value), most = std::max(most, value);
    if (value > 0) least_above_zero = std::min(least_above_zero, value);
  }
};

// Lives for one drawing: it keeps pointers to the chart's groups, which must outlive it, but
// copies the axes, as FindAxes may change or add some.
class AxisPlot {
public:
  // The order counts. The axes must be there before FindAxes looks for them, and the groups must
  // know theirs before Measure gathers the values that share an axis. The number of marks on a
  // scale follows from the room given here, not from the one that Draw leaves.
  AxisPlot(const ChartData& chart, const Room& room, ChartCanvas& canvas) : m_canvas(canvas), m_room(room) {
    for (const ChartGroup& group : chart.groups)
      if (!IsRound(group)) m_groups.push_back({&group, Stack(group)});
    for (const ChartAxis& axis : chart.axes) m_axes.push_back({axis, {}, {}});
    for (Group& group : m_groups) FindAxes(group);
    for (size_t i = 0; i < m_axes.size(); ++i) Measure(i);
    // The flag is read from the axis of values, but it says how the points lie on the one across,
    // so it is carried over to that.
    for (const Group& group : m_groups) m_axes[group.along].ends_in_middle = m_axes[group.values].axis.meets_middle;
    // This needs a loop of its own after the other: lines that share their categories with bars
    // could otherwise set the flag again.
    for (const Group& group : m_groups)
      if (group.data->kind == Kind::bars) m_axes[group.along].ends_in_middle = false;  // they would be cut
  }

  // A stated place is in parts of the whole chart: a width of 0.5 in a chart of 400 gives 200.
  void Draw(const std::optional<ChartPlace>& place, const Room& whole, Room room, uint32_t fill) {
    if (place)
      room = {place->x * whole.width, place->y * whole.height, place->width * whole.width,
              place->height * whole.height};
    // If the stated place is that of the data alone, labels and titles may use the chart around
    // it; else they share the room with the data. This must be set before LeaveRoomForLabels,
    // which measures titles by it.
    m_outer = place && !place->has_labels ? whole : room;
    if (!place || place->has_labels) LeaveRoomForLabels(room);
    // From here on At, and with it whatever is drawn, counts from the room that is left for the
    // data.
    m_room = room;
    m_canvas.FillRoom(m_room, fill);
    for (const PlacedAxis& axis : m_axes) DrawGrid(axis);
    // Later kinds lie on earlier ones, so areas come first, where they can't hide bars, lines or
    // points. Groups of the same kind keep the order of the chart.
    for (const Kind kind : {Kind::areas, Kind::bars, Kind::lines, Kind::points})
      for (const Group& group : m_groups)
        if (group.data->kind == kind) DrawGroup(group);
    for (const PlacedAxis& axis : m_axes) DrawAxis(axis);
  }

private:
  // The axes are indices, not pointers, because AddAxis may make m_axes grow and move. The spans
  // are found by series first, then by point.
  struct Group {
    const ChartGroup* data;
    Spans spans;
    size_t along = 0, values = 0;  // its axes: categories, or the first numbers of points; and values
  };

  // Files may name axes that aren't there.
  size_t AddAxis(bool has_values, bool is_upright) {
    ChartAxis axis;
    axis.has_values = has_values;
    axis.side = is_upright ? tok::l : tok::b;
    // DrawAxis passes over a hidden axis, but Measure still treats it like the others, since the
    // group needs it to place its data.
    axis.is_shown = false;
    m_axes.push_back({axis, {}, {}});
    return m_axes.size() - 1;
  }

  // Leaves the group with two different axes, one of them upright. If several axes fit the same
  // role, the last one is taken.
  void FindAxes(Group& group) {
    const bool has_points = group.data->kind == Kind::points, lies = group.data->lies;
    std::optional<size_t> along, values;
    for (size_t i = 0; i < m_axes.size(); ++i) {
      const ChartAxis& axis = m_axes[i].axis;
      if (std::find(group.data->axes.begin(), group.data->axes.end(), axis.id) == group.data->axes.end()) continue;
      // Both axes of points have values, so their direction must tell them apart; for other kinds
      // it is the categories that do.
      const bool is_along = has_points ? !m_axes[i].IsUpright() : !axis.has_values;
      (is_along ? along : values) = i;
    }
    // Bars that lie have their categories on an upright axis and their values on a level one,
    // hence `lies` here and its opposite below.
    group.along = along ? *along : AddAxis(has_points, lies);
    group.values = values ? *values : AddAxis(true, !lies);
    // The two axes stand across each other, whatever the file says.
    if (m_axes[group.along].IsUpright() == m_axes[group.values].IsUpright())
      m_axes[group.along].axis.side = m_axes[group.values].IsUpright() ? tok::b : tok::l;
  }

  // An axis of categories gets the names of the first group that stands along it, and no scale.
  // Any other axis gets one range from the groups that use it: if one reaches 5 and another 80,
  // both are drawn on a scale that must hold 80.
  void Measure(size_t index) {
    PlacedAxis& axis = m_axes[index];
    Range range;
    bool stands_on_zero = false, is_percent = false;
    std::string format = axis.axis.number_format;
    for (const Group& group : m_groups) {
      if (group.along == index && group.data->kind != Kind::points) {
        axis.labels = NameCategories(*group.data);
        return;
      }
      if (group.along != index && group.values != index) continue;
      // The format of the axis itself goes first, then that of the first series in the first group
      // that has one.
      if (format.empty()) format = group.data->series.front().number_format;
      // One group of bars or areas is enough to set this, also for lines on the same axis.
      stands_on_zero |= group.data->kind == Kind::bars || group.data->kind == Kind::areas;
      is_percent |= group.data->stacking == Stacking::percent;
      group.values == index ? AddValues(group, range) : AddPlaces(group, range);
    }
    // Without values the axis runs from 0 to 1. `least_above_zero` is INFINITY again then, so the
    // logarithmic case below leaves this range alone.
    if (range.least > range.most) range = {0, 1};
    // What isn't above zero has no place on a logarithmic axis.
    if (axis.axis.log_base && range.least_above_zero <= range.most) range.least = range.least_above_zero;
    // The lower end goes down to a whole part, and is 0 at the highest: -0.3 gives -1, and 0.2
    // gives 0. Percent also replaces whatever format was found before.
    if (is_percent) range = {std::min(0.0, std::floor(range.least)), 0.95}, format = "0%";
    axis.scale = ChartScale(axis.axis, range.least, range.most, stands_on_zero, CountSteps(axis));
    // Labels are in the order of the marks, and must stay so: the methods that write them use one
    // index for label and place.
    for (const double mark : axis.scale.GetMarks()) axis.labels.push_back(ShowNumber(mark, format));
  }

  // For lines of 10, an upright axis of 110 has room for 110 / 22 = 5 steps, and a level one of
  // 100 for 100 / 25 = 4. The result needn't be whole.
  double CountSteps(const PlacedAxis& axis) const {
    constexpr double kMostSteps = 10;
    const double line = GetLineHeight(axis.axis.text);  // labels beside each other are about twice as wide as high
    return std::clamp(axis.IsUpright() ? m_room.height / (2.2 * line) : m_room.width / (2.5 * line), 2.0, kMostSteps);
  }

  // The far end of a span counts, not the single value, so the axis has room for a whole pile: 3
  // with 4 on top needs 7.
  static void AddValues(const Group& group, Range& range) {
    for (const auto& spans : group.spans)
      for (const auto& span : spans)
        if (span) range.Add(span->to);
  }

  // Points without a value aren't drawn, so their first numbers don't widen the axis either.
  static void AddPlaces(const Group& group, Range& range) {
    for (const ChartSeries& series : group.data->series)
      for (size_t i = 0; i < series.values.size(); ++i)
        if (series.values[i]) range.Add(GetAcross(series, i));
  }

  // A point without a first number stands at its count from one: the first at 1, the third at 3.
  // This is decided point by point, so a series may have both sorts.
  static double GetAcross(const ChartSeries& series, size_t point) {
    return point < series.across.size() && series.across[point] ? *series.across[point] : double(point + 1);
  }

  // Labels beside the plot come first: how those below it stand depends on the width that is left.
  void LeaveRoomForLabels(Room& room) const {
    // The limits of one half count from the room as it was, so what one axis takes doesn't shrink
    // the share of the next. Two axes may still take everything between them, which is why a size
    // of at least 1 is kept below.
    const Room given = room;
    for (const PlacedAxis& axis : m_axes) {
      if (!axis.IsUpright()) continue;
      const double depth = std::min(axis.GetDepth(given.height) + GetTitleDepth(axis), given.width / 2);
      // Labels on the left push the plot to the right and make it narrower; those on the right
      // just make it narrower.
      if (axis.axis.side == tok::l) room.x += depth;
      room.width -= depth;
    }
    for (const PlacedAxis& axis : m_axes)  // half of the last label stands beside the axis
      if (axis.ends_in_middle && !axis.IsUpright() && axis.IsSeen() && !axis.StandsUp(room.width))
        room.width -= GuessSize(axis.labels.back(), axis.axis.text).x / 2;
    room.width = std::max(room.width, 1.0);
    for (const PlacedAxis& axis : m_axes) {
      if (axis.IsUpright()) continue;
      const double depth = std::min(axis.GetDepth(room.width) + GetTitleDepth(axis), given.height / 2);
      if (axis.axis.side == tok::t) room.y += depth;
      room.height -= depth;
    }
    if (m_axes.size() > 1) room.y += kChartGap, room.height -= kChartGap;
    room.height = std::max(room.height, 1.0);
  }

  // This is 0 for a hidden axis or an empty title, else the height of the text with one gap. The
  // text is measured along m_outer, the longest line it can get; DrawTitle takes the same gap off
  // again.
  double GetTitleDepth(const PlacedAxis& axis) const {
    const double length = axis.IsUpright() ? m_outer.height : m_outer.width;
    return axis.axis.is_shown && !axis.axis.title.IsEmpty() ? GetHeight(axis.axis.title, length) + kChartGap : 0;
  }

  // What is left for labels and title between the plot and the end of the chart
  double GetRoomBeyond(const PlacedAxis& axis) const {
    if (axis.axis.side == tok::l) return m_room.x - m_outer.x;
    if (axis.axis.side == tok::t) return m_room.y - m_outer.y;
    return axis.IsUpright() ? m_outer.x + m_outer.width - m_room.x - m_room.width
                            : m_outer.y + m_outer.height - m_room.y - m_room.height;
  }

  // Callers think in places along the categories and along the values; the two are swapped here
  // for bars that lie, so the drawing methods need no case for them.
  Point At(const Group& group, double along, double value) const {
    return m_axes[group.along].IsUpright() ? At(value, along) : At(along, value);
  }
  // Places count from below, but the canvas from above: in a room that begins at 10 and is 100
  // high, 0.25 becomes 10 + 0.75 * 100 = 85.
  Point At(double right, double up) const {
    return {m_room.x + right * m_room.width, m_room.y + (1 - up) * m_room.height};
  }

  void DrawGrid(const PlacedAxis& axis) const {
    if (!axis.axis.has_grid || !axis.axis.has_values) return;
    for (const double mark : axis.scale.GetMarks()) {
      const double place = axis.scale.GetPlace(mark);
      axis.IsUpright() ? m_canvas.DrawLine(At(0, place), At(1, place), axis.axis.grid)
                       : m_canvas.DrawLine(At(place, 0), At(place, 1), axis.axis.grid);
    }
  }

  // Gathers the ends of the spans of the whole group by category. Series may differ in length, so
  // the list grows to the longest one.
  void DrawHighLow(const Group& group) const {
    const ChartScale& scale = m_axes[group.values].scale;
    std::vector<Range> ranges;
    for (const auto& spans : group.spans) {
      ranges.resize(std::max(ranges.size(), spans.size()));
      for (size_t i = 0; i < spans.size(); ++i)
        if (spans[i]) ranges[i].Add(spans[i]->to);
    }
    for (size_t i = 0; i < ranges.size(); ++i) {
      // Leaves out categories without values, whose range is still inside out, and those where the
      // least and greatest are the same.
      if (ranges[i].least >= ranges[i].most) continue;
      // Any series would do here, as the place of a line's point depends on its category alone.
      const double along = GetAlong(group, 0, i);
      m_canvas.DrawLine(At(group, along, scale.GetPlace(ranges[i].least)),
                        At(group, along, scale.GetPlace(ranges[i].most)), group.data->high_low);
    }
  }

  void DrawGroup(const Group& group) const {
    // The lines from least to greatest come before the series, so that these lie on top.
    if (group.data->kind == Kind::lines) DrawHighLow(group);
    for (size_t i = 0; i < group.data->series.size(); ++i) {
      const ChartSeries& series = group.data->series[i];
      switch (group.data->kind) {
        case Kind::bars:
          DrawBars(group, i);
          break;
        case Kind::areas:
          DrawAreas(group, i);
          break;
        // Lines and points are drawn alike and differ in GetAlong. The round kinds were left out
        // by the constructor.
        default:
          DrawPoints(group, i);
          break;
      }
      if (!series.labels.IsEmpty()) DrawLabels(group, i);
    }
  }

  // The middle of a point's place along the first axis
  double GetAlong(const Group& group, size_t series, size_t point) const {
    const PlacedAxis& axis = m_axes[group.along];
    if (group.data->kind == Kind::points) return axis.scale.GetPlace(GetAcross(group.data->series[series], point));
    // Places along categories count in whole categories, so the third point, with index 2, has its
    // middle at 2.5.
    if (group.data->kind != Kind::bars) return axis.GetPlace(double(point) + 0.5);
    const BarPlace bar = GetBar(group, series);
    return axis.GetPlace(double(point) + bar.begin + bar.width / 2);
  }

  struct BarPlace {
    double begin, width;  // in categories
  };
  // A category is 1 wide and holds the bars and one gap, half of it on either side. With three
  // series, a gap of 1.5 and no overlap, a bar is 1 / (1 + 2 + 1.5) = 0.222 wide, and the second
  // begins at (0.75 + 1) * 0.222 = 0.389. Stacked series share one bar: 1 / 2.5 = 0.4 wide, from
  // 0.3 on.
  static BarPlace GetBar(const Group& group, size_t series) {
    const bool stands_on_others = group.data->stacking != Stacking::none;
    const double count = stands_on_others ? 1 : double(group.data->series.size());
    // From the beginning of one bar to that of the next, in widths of a bar: an overlap of 1 puts
    // them all in one place, and a negative one leaves space between them.
    const double step = 1 - (stands_on_others ? 0 : group.data->overlap);
    const double width = 1 / (1 + (count - 1) * step + group.data->gap);
    return {(group.data->gap / 2 + (stands_on_others ? 0 : double(series) * step)) * width, width};
  }

  void DrawBars(const Group& group, size_t index) const {
    const ChartSeries& series = group.data->series[index];
    const PlacedAxis &along = m_axes[group.along], &values = m_axes[group.values];
    const BarPlace bar = GetBar(group, index);
    for (size_t i = 0; i < series.values.size(); ++i) {
      const auto& span = group.spans[index][i];
      if (!span) continue;
      const double begin = along.GetPlace(double(i) + bar.begin),
                   end = along.GetPlace(double(i) + bar.begin + bar.width);
      const double low = values.scale.GetPlace(span->from), high = values.scale.GetPlace(span->to);
      // The corners go around the bar in turn; in another order its sides would cross.
      m_canvas.FillArea(
          std::array{At(group, begin, low), At(group, begin, high), At(group, end, high), At(group, end, low)},
          series.GetFill(static_cast<uint32_t>(i)), series.line);
    }
  }

  void DrawAreas(const Group& group, size_t index) const {
    const ChartSeries& series = group.data->series[index];
    const ChartScale& scale = m_axes[group.values].scale;
    std::vector<Point> corners, below;
    for (size_t i = 0; i < series.values.size(); ++i) {
      // An area goes down to zero at a missing value, whereas a line is broken there.
      const Span span = group.spans[index][i].value_or(Span{0, 0});
      const double along = GetAlong(group, index, i);
      corners.push_back(At(group, along, scale.GetPlace(span.to)));
      below.push_back(At(group, along, scale.GetPlace(span.from)));
    }
    // The outline runs forward along the upper ends and back along the lower ones, so the latter
    // are added in reverse.
    corners.insert(corners.end(), below.rbegin(), below.rend());
    m_canvas.FillArea(corners, series.fill, series.line);
  }

  // Collects points until a gap or the end of the series, and then draws them as one line. Of the
  // values 1, 2, none, 4, the first two make a line, and the last is a run of its own that shows
  // by its mark, if there are marks. Points with sizes become circles and are not joined.
  void DrawPoints(const Group& group, size_t index) const {
    const ChartSeries& series = group.data->series[index];
    const ChartScale& scale = m_axes[group.values].scale;
    const bool has_sizes = !series.sizes.empty();
    const double largest = has_sizes ? FindLargestSize(group) : 0;
    std::vector<Point> line;
    for (size_t i = 0; i < series.values.size(); ++i) {
      const auto& span = group.spans[index][i];
      if (span) line.push_back(At(group, GetAlong(group, index, i), scale.GetPlace(span->to)));
      // Relies on the line above having just added this very point.
      if (span && has_sizes)
        m_canvas.FillCircle(line.back(), GetBubble(series, i, largest), series.GetFill(uint32_t(i)));
      if (has_sizes || (span && i + 1 < series.values.size())) continue;
      series.is_smooth ? m_canvas.DrawCurve(line, series.line) : m_canvas.DrawLine(line, series.line);  // up to the gap
      if (series.has_marks)
        for (const Point point : line) m_canvas.FillCircle(point, 2.5 * Layout::kUnitsPerPoint, series.fill);
      line.clear();
    }
  }

  // Looks through the whole group, so that circles of different series can be compared.
  static double FindLargestSize(const Group& group) {
    double most = 0;
    for (const ChartSeries& series : group.data->series)
      for (const auto& size : series.sizes) most = std::max(most, size.value_or(0));
    return most;
  }

  // Areas are to each other as the sizes. The largest one takes a quarter of the plot.
  double GetBubble(const ChartSeries& series, size_t point, double largest) const {
    // A missing or negative size gives a circle without radius.
    const double size = point < series.sizes.size() ? std::max(series.sizes[point].value_or(0), 0.0) : 0;
    // The root makes the area follow the size: 25 beside a largest of 100 has half its radius. In
    // a plot of 200 by 400 the largest radius is 200 / 8 = 25. The test also keeps a group whose
    // sizes are all 0 from dividing by it.
    return largest > 0 ? std::sqrt(size / largest) * std::min(m_room.width, m_room.height) / 8 : 0;
  }

  struct LabelPlace {
    Point at, towards;  // the label lies in this direction from there, or in the middle of it
  };

  // The point must have a span, which DrawLabels checks before. Lines and points have their label
  // above, unless the file names another side.
  LabelPlace FindLabelPlace(const Group& group, size_t index, size_t point) const {
    const ChartLabels& labels = group.data->series[index].labels;
    const ChartScale& scale = m_axes[group.values].scale;
    const Span span = *group.spans[index][point];
    const double along = GetAlong(group, index, point);
    const Point from = At(group, along, scale.GetPlace(span.from)), to = At(group, along, scale.GetPlace(span.to));
    if (group.data->kind == Kind::lines || group.data->kind == Kind::points) {
      constexpr TokenRow<Point> kSides[] = {{tok::b, {0, 1}}, {tok::l, {-1, 0}}, {tok::r, {1, 0}}, {tok::ctr, {0, 0}}};
      return {to, Map(kSides, labels.place, Point{0, -1})};
    }
    // Away from the beginning of the span, so the label of a negative bar goes below it, or to its
    // left if it lies. A bar without length counts as a positive one.
    const Point outwards =
        m_axes[group.along].IsUpright() ? Point{to.x < from.x ? -1. : 1., 0} : Point{0, to.y > from.y ? 1. : -1.};
    if (labels.place == tok::inBase) return {from, outwards};
    if (labels.place == tok::inEnd) return {to, outwards * -1};
    // Stacked bars have no room beyond their end, where the next one may begin, so labels that
    // would stand there go to the middle.
    if (labels.place == tok::ctr || group.data->stacking != Stacking::none) return {(from + to) * 0.5, {}};
    return {to, outwards};
  }

  void DrawLabels(const Group& group, size_t index) const {
    const ChartSeries& series = group.data->series[index];
    for (size_t i = 0; i < series.values.size(); ++i) {
      if (!group.spans[index][i]) continue;
      const std::string text = MakeLabel(series, i, 0);
      const Point size = GuessSize(text, series.labels.text);
      const auto [at, towards] = FindLabelPlace(group, index, i);
      // The room is twice the guessed width, and the text is pushed to the side that faces the
      // point. To the right, with half a width of 20, it begins at at.x - 20 + 20 + gap, so a
      // wrong guess doesn't change the distance.
      const double width = 2 * size.x, gap = kChartGap / 2;  // the text may be wider than guessed
      m_canvas.Write(text, series.labels.text,
                     {at.x - size.x + towards.x * (size.x + gap), at.y - size.y / 2 + towards.y * (size.y / 2 + gap),
                      width, size.y},
                     towards.x > 0   ? Justification::start
                     : towards.x < 0 ? Justification::end
                                     : Justification::center);
    }
  }

  // Where the axis meets the one across: at its zero, if that lies within, else at the end where the labels are.
  double FindCrossing(const PlacedAxis& axis, double side) const {
    // Axes are compared by address, so `axis` must be the element of m_axes itself, not a copy. If
    // zero lies at 0.25 of the values, the line of the categories is drawn at a quarter of the
    // plot.
    for (const Group& group : m_groups) {
      const PlacedAxis &along = m_axes[group.along], &values = m_axes[group.values];
      if (&along != &axis && &values != &axis) continue;
      const PlacedAxis& other = &along == &axis ? values : along;
      const double zero = other.axis.has_values ? other.scale.GetZero() : side;
      if (zero > 0 && zero < 1) return zero;
    }
    return side;
  }

  // Just the line moves to the crossing; labels and title stay at the side of the plot.
  void DrawAxis(const PlacedAxis& axis) const {
    if (!axis.axis.is_shown) return;
    const bool is_far = axis.axis.side == tok::r || axis.axis.side == tok::t;
    const double side = FindCrossing(axis, is_far ? 1 : 0);
    axis.IsUpright() ? m_canvas.DrawLine(At(side, 0), At(side, 1), axis.axis.line)
                     : m_canvas.DrawLine(At(0, side), At(1, side), axis.axis.line);
    double depth = 0;
    if (axis.IsSeen()) {
      const double length = axis.IsUpright() ? m_room.height : m_room.width;
      // Labels get the depth they ask for, but no more than the title leaves them. The lower limit
      // keeps their room above zero once a gap is taken off.
      depth = std::max(std::min(axis.GetDepth(length), GetRoomBeyond(axis) - GetTitleDepth(axis)), 2 * kChartGap);
      axis.IsUpright() ? DrawLabelsBeside(axis, is_far, depth) : DrawLabelsBelow(axis, is_far, depth);
    }
    DrawTitle(axis, is_far, depth);
  }

  // Long names have as many lines as there is room for, and end there. Numbers are never cut.
  std::string FitLabel(const PlacedAxis& axis, size_t label, double slot, double room) const {
    const std::string& text = axis.labels[label];
    if (axis.axis.has_values) return text;
    const bool has_words = StringRef(text).Contains(' ');
    // A name of one word can't be broken, so it has one line. With words, a slot of 35 and lines
    // of 10 give three lines, and the name may be three times as long as the room.
    const double lines = has_words ? std::max(std::floor(slot / GetLineHeight(axis.axis.text)), 1.0) : 1;
    return Shorten(text, axis.axis.text, room * lines);
  }

  void DrawLabelsBeside(const PlacedAxis& axis, bool is_far, double depth) const {
    const std::vector<double> places = axis.GetLabelPlaces();
    const double line = GetLineHeight(axis.axis.text), room = depth - kChartGap;
    const size_t step = axis.GetSkip(m_room.height);
    for (size_t i = 0; i < places.size(); i += step) {
      // The slots of labels that are skipped fall to the one that is written.
      const std::string text = FitLabel(axis, i, axis.GetSlot(m_room.height) * double(step), room);
      const double length = GuessSize(text, axis.axis.text).x;
      // What fits on one line gets twice its guessed width, so a poor guess doesn't break it.
      // Longer names get just the room there is, and are broken at its end.
      const double width = axis.axis.has_values || length <= room ? 2 * length : room;
      const Point at = At(is_far ? 1 : 0, places[i]);
      m_canvas.Write(text, axis.axis.text,
                     {is_far ? at.x + kChartGap : at.x - kChartGap - width, at.y - line / 2, width, line},
                     is_far ? Justification::start : Justification::end);
    }
  }

  void DrawLabelsBelow(const PlacedAxis& axis, bool is_far, double depth) const {
    const std::vector<double> places = axis.GetLabelPlaces();
    const double slot = axis.GetSlot(m_room.width), line = GetLineHeight(axis.axis.text);
    const bool stands_up = axis.StandsUp(m_room.width);
    const size_t step = stands_up ? axis.GetSkip(m_room.width) : 1;
    // Numbers lying side by side may reach into the slots of their neighbours, being centred;
    // names must keep to their own. Standing labels are one line wide, and their length goes into
    // the depth.
    const double height = depth - kChartGap, width = stands_up ? line : axis.axis.has_values ? 3 * slot : slot;
    for (size_t i = 0; i < places.size(); i += step) {
      const Point at = At(places[i], is_far ? 1 : 0);
      m_canvas.Write(stands_up ? FitLabel(axis, i, slot * double(step), height) : axis.labels[i], axis.axis.text,
                     {at.x - width / 2, is_far ? at.y - kChartGap - height : at.y + kChartGap, width, height},
                     stands_up ? Justification::end : Justification::center,
                     stands_up ? ChartCanvas::Turn::up : ChartCanvas::Turn::none);
    }
  }

  // The title stands in the middle of its axis. One that is longer has the whole chart.
  void DrawTitle(const PlacedAxis& axis, bool is_far, double depth) const {
    // An empty title must end here, since its depth has no gap that could be taken off below.
    const ChartText& title = axis.axis.title;
    if (title.IsEmpty()) return;
    const double height = GetTitleDepth(axis) - kChartGap, away = depth + kChartGap / 2;
    const double length = axis.IsUpright() ? m_room.height : m_room.width;
    // A title that would need more height along its axis than along m_outer moves to the latter.
    // One that fits a line of 400 but not of 250 thus stays on one line.
    const Room& beside = GetHeight(title, length) > height ? m_outer : m_room;
    // The text is turned, so its height is the width of the room and its length the height.
    if (axis.IsUpright())
      return m_canvas.Write(
          title, {is_far ? m_room.x + m_room.width + away : m_room.x - away - height, beside.y, height, beside.height},
          ChartCanvas::Turn::up);
    m_canvas.Write(
        title, {beside.x, is_far ? m_room.y - away - height : m_room.y + m_room.height + away, beside.width, height});
  }

  ChartCanvas& m_canvas;
  std::vector<Group> m_groups;
  std::vector<PlacedAxis> m_axes;
  Room m_room, m_outer;  // of the data, and with all that stands around them
};

}  // namespace

// In a mixed chart the round groups lie on top of the axes and their data. They use `room` even if
// the file states a place for the plot.
void DrawPlot(const ChartData& chart, const Room& whole, const Room& room, ChartCanvas& canvas) {
  if (!std::ranges::all_of(chart.groups, IsRound))
    AxisPlot(chart, room, canvas).Draw(chart.plot, whole, room, chart.plot_fill);
  for (const ChartGroup& group : chart.groups) {
    if (group.kind == Kind::slices) DrawSlices(group, room, canvas);
    if (group.kind == Kind::radar) DrawRadar(chart, group, room, canvas);
  }
}

}  // namespace qox::OOXML
