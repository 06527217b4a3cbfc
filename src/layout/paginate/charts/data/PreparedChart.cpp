/*
 * Turns the model of a chart into axes and series that are ready to be placed. Axes are found or
 * made first, then each series gets its two axes, its cluster and its points, and after that come
 * stacks, error bars, trendlines and the ranges of the axes. Axes and series refer to each other
 * by their index in the chart, since the list of axes may still grow while series are assigned.
 * Names of categories are turned into text only on demand, from the prepared axes.
 */
#include "layout/paginate/charts/data/PreparedChart.h"

#include <charconv>
#include <map>
#include <set>

#include "base/format/DataFormatter.h"
#include "layout/paginate/charts/data/Bins.h"
#include "layout/paginate/charts/data/ErrorRanges.h"
#include "layout/paginate/charts/data/SeriesOrder.h"
#include "layout/paginate/charts/data/SeriesStacks.h"
#include "layout/paginate/charts/data/ShownNumbers.h"

namespace qox::Layout {

namespace {

using Kind = ChartSeries::Kind;
using Stacking = ChartSeries::Stacking;

// Stands for an id that belongs to no axis.
constexpr uint32_t kNone = UINT32_MAX;
constexpr uint32_t kMostFilled = 1 << 16;  // missing values of a chart that count as zeros

bool HasBoxes(const ChartSeries& series) { return series.look == ChartSeries::Look::boxes; }

// The whole text has to be a number: "12 kg" gives none, and neither does a text that reads as
// infinite.
std::optional<double> ReadNumber(const std::string& text) {
  double number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return {};
  return number;
}

// Days, if all names are dates or numbers; else none. Only numbers count from another day.
ChartNumbers ReadDays(const ChartAxis& axis, double shift) {
  // Days given by the axis win over names. Otherwise the first level of names is read, where an
  // empty name leaves its point without a day, and one name that is neither a number nor a date
  // makes the axis one of plain categories.
  ChartNumbers days = axis.days;
  for (ChartNumber& day : days) day.value += shift;
  if (!days.empty() || axis.names.empty()) return days;
  for (const ChartName& name : axis.names[0]) {
    if (name.text.empty()) continue;
    if (const auto number = ReadNumber(name.text)) {
      days.push_back({name.point, *number + shift});
    } else {
      const auto date = Common::DataFormatter::DateFromString(name.text);
      if (!date) return {};
      days.push_back({name.point, date->days});
    }
  }
  return days;
}

// Equal days are passed over. With fewer than two different days the result is 0.
double FindSmallestGap(const ChartNumbers& days) {
  std::vector<double> sorted;
  for (const ChartNumber& day : days) sorted.push_back(day.value);
  std::ranges::sort(sorted);
  double smallest = INFINITY;
  for (size_t i = 1; i < sorted.size(); ++i)
    if (sorted[i] > sorted[i - 1]) smallest = std::min(smallest, sorted[i] - sorted[i - 1]);
  return std::isfinite(smallest) ? smallest : 0;
}

// Lines end where a day has no value.
void MarkGaps(std::vector<PreparedPoint>& points, const ChartNumbers& days, const ChartNumbers& values) {
  // The points have to be sorted by day, as the search only moves forward. If day 3 of 1 to 4 has
  // no value, the point of day 4 begins a new piece, because a missing day was passed since the
  // point of day 2.
  std::vector<double> missing;
  for (const ChartNumber& day : days)
    if (!FindPoint(values, day.point)) missing.push_back(day.value);
  std::ranges::sort(missing);
  auto next = missing.begin();
  for (PreparedPoint& point : points) {
    const auto before = std::lower_bound(next, missing.end(), point.along);
    point.begins_piece = before != next;
    next = before;
  }
}

// The last value tells the highest number, so values have to be in the order of their points. A
// stated number of points may be greater, when the last ones are blank.
uint32_t CountPoints(const ChartSeries& series) {
  const uint32_t last = series.values.empty() ? 0 : series.values.back().point + 1;
  return std::min(std::max(series.points, last), kMostChartPoints);
}

}  // namespace

// Works once on a chart whose lists are still empty. Its own maps are needed only until Run ends;
// what has to last is written to the chart.
class ChartPreparation {
public:
  explicit ChartPreparation(PreparedChart& chart) : m_chart(chart), m_model(chart.model) {}

  // The order matters. Clusters and sides need the axes that FindAxes chose, stacks need the
  // points of all series, and ranges need stacks, error bars and trendlines. Categories are
  // counted last, because trendlines may reach beyond the points.
  void Run() {
    for (const ChartAxis& axis : m_model.axes) AddAxis(axis);
    std::map<const ChartSeries*, uint32_t> places;
    // The map remembers where each series went, so that the legend can name the same series by
    // index in an order of its own.
    for (const ChartSeries* series : OrderSeries(m_model, false)) {
      places.emplace(series, static_cast<uint32_t>(places.size()));
      m_chart.series.emplace_back().model = series;
    }
    for (const ChartSeries* series : OrderSeries(m_model, true)) m_chart.in_legend.push_back(places.at(series));
    for (PreparedSeries& series : m_chart.series) FindAxes(series);
    SetClusters();
    for (PreparedAxis& axis : m_chart.axes) SetSide(axis);
    for (PreparedSeries& series : m_chart.series) MakePoints(series);
    PlaceStacks();
    for (PreparedSeries& series : m_chart.series) AddTrend(series), AddRanges(series);
    for (uint32_t i = 0; i < m_chart.axes.size(); ++i) CountCategories(i);
  }

private:
  // Axes

  uint32_t AddAxis(const ChartAxis& axis) {
    PreparedAxis prepared;
    prepared.model = &axis, prepared.format = axis.format;
    const double shift = m_model.counts_from_1904 ? kDaysTo1904 : 0;
    // Days found here already include the shift to 1904, so it is only noted as stated. Without
    // days it is kept as `day_shift`, for names that are numbers and are shown as dates later.
    if (axis.has_categories && axis.has_dates) prepared.days = ReadDays(axis, shift);
    prepared.has_dates = !prepared.days.empty();
    prepared.smallest_gap = FindSmallestGap(prepared.days);
    (prepared.has_dates ? prepared.stated_shift : prepared.day_shift) = shift;
    const auto place = static_cast<uint32_t>(m_chart.axes.size());
    m_chart.axes.push_back(std::move(prepared));
    // If two axes have the same id, the first one keeps it.
    m_places.emplace(axis.id, place);
    return place;
  }

  // The chart owns the made axis through a pointer, so its address stays valid for the prepared
  // axis when more are added. It is hidden, as the chart didn't ask for it.
  uint32_t MakeAxis(ChartAxis axis) {
    axis.is_shown = false;
    m_chart.m_made.push_back(std::make_unique<const ChartAxis>(std::move(axis)));
    return AddAxis(*m_chart.m_made.back());
  }

  uint32_t FindAxis(uint32_t id) const {
    const auto found = m_places.find(id);
    return found == m_places.end() ? kNone : found->second;
  }

  // The axis of a series, or that of another one, when its own is hidden and the other isn't.
  uint32_t FindShownAxis(const ChartSeries& series, uint32_t ChartSeries::*id) {
    const uint32_t own = FindAxis(series.*id);
    // A missing axis is made under the wanted id, and further series with that id will find it.
    // Only an axis of names gets categories, and not for a series of points.
    if (own == kNone) {
      const bool has_categories = id == &ChartSeries::names_axis && series.kind != Kind::points;
      ChartAxis axis;
      axis.id = series.*id, axis.has_categories = has_categories;
      return MakeAxis(std::move(axis));
    }
    if (m_chart.axes[own].model->is_shown) return own;
    // The choice is kept for each hidden axis, apart for bars and for other series, so that series
    // which share a hidden axis also move together. The entry holds the axis itself until a better
    // one is found.
    const auto [known, is_new] = m_shown.emplace(std::pair(own, series.kind == Kind::bars), own);
    if (is_new) known->second = FindOtherAxis(series, id, own);
    return known->second;
  }

  // The first series in the order of the model decides. Its axis has to be shown, to agree about
  // categories, and to serve bars if this series is one of bars. Otherwise the series stays on its
  // hidden axis.
  uint32_t FindOtherAxis(const ChartSeries& series, uint32_t ChartSeries::*id, uint32_t own) const {
    for (const ChartSeries& other : m_model.series) {
      const uint32_t axis = FindAxis(other.*id);
      if (axis == kNone || (other.kind == Kind::bars) != (series.kind == Kind::bars)) continue;
      const ChartAxis &shown = *m_chart.axes[axis].model, &hidden = *m_chart.axes[own].model;
      if (shown.is_shown && shown.has_categories == hidden.has_categories) return axis;
    }
    return own;
  }

  void FindAxes(PreparedSeries& series) {
    const ChartSeries& model = *series.model;
    // These two calls come first, since they make axes that are missing. After them the ids of the
    // series can be looked up without getting kNone, and references to axes stay valid.
    series.along = FindShownAxis(model, &ChartSeries::names_axis);
    series.values = FindShownAxis(model, &ChartSeries::values_axis);
    const uint32_t names = FindAxis(model.names_axis), values = FindAxis(model.values_axis);
    // On a borrowed axis that runs the other way, the series still has to keep the direction of
    // its own one.
    series.is_mirrored = m_chart.axes[values].model->is_reversed != m_chart.axes[series.values].model->is_reversed;
    // Gap and overlap are those of the axis that the series names, even if it is placed on
    // another.
    series.gap = std::clamp(m_chart.axes[names].model->gap, 0.0, 500.0);
    series.overlap = std::clamp(m_chart.axes[names].model->overlap, -100.0, 100.0);
    Use(m_chart.axes[series.along], model);
    Use(m_chart.axes[series.values], model);
    // One series in percent is enough to make it an axis of percents.
    m_chart.axes[series.values].is_percent |= model.stacking == Stacking::percent;
    // Bars lie along their values, so their categories run upwards. If several series share an
    // axis, the last one decides this, and the partner below too.
    m_chart.axes[series.along].is_upright = model.kind == Kind::bars;
    m_chart.axes[series.values].is_upright = model.kind != Kind::bars;
    // The first series with a format gives it to an axis that has none.
    if (m_chart.axes[series.values].format.empty()) m_chart.axes[series.values].format = model.format;
    m_chart.axes[series.along].partner = series.values, m_chart.axes[series.values].partner = series.along;
  }

  // The first series on an axis sets its kind, as long as that still has its default.
  static void Use(PreparedAxis& axis, const ChartSeries& series) {
    if (axis.kind == Kind{}) axis.kind = series.kind;
  }

  // Bars of one axis stand side by side. Those of a second axis begin anew, and may hide the others.
  void SetClusters() {
    std::map<uint32_t, std::map<std::pair<bool, uint32_t>, uint32_t>> clusters;  // of each axis: stacks, single series
    // A stack is known by its group and a single series by its index in the model. Two stacked
    // series of group 0 and a single one at index 2 give the keys (true, 0) and (false, 2), so two
    // clusters. The index is a difference of addresses, which holds only for series inside the
    // model's own list.
    const auto get_key = [this](const ChartSeries& series) {
      const bool is_stacked = series.stacking != Stacking::none;
      return std::pair(is_stacked, is_stacked ? series.group : static_cast<uint32_t>(&series - m_model.series.data()));
    };
    for (const ChartSeries& series : m_model.series)
      if (auto& keys = clusters[series.values_axis]; HasBoxes(series))
        keys.emplace(get_key(series), static_cast<uint32_t>(keys.size()));
    // A second pass is needed, because the number of clusters is known only after all series have
    // been seen. Clusters go by the axis that a series names, not by a borrowed one.
    for (PreparedSeries& series : m_chart.series) {
      if (!HasBoxes(*series.model)) continue;
      const auto& keys = clusters[series.model->values_axis];
      series.cluster = keys.at(get_key(*series.model));
      series.clusters = static_cast<uint32_t>(keys.size());
      m_has_boxes.insert(series.along);
    }
  }

  // Labels stand at the end where the axis meets its partner, unless they want another one.
  void SetSide(PreparedAxis& axis) {
    const ChartAxis& model = *axis.model;
    // A partner stated by the axis itself replaces the one taken from a series, provided that it
    // exists.
    if (const uint32_t partner = FindAxis(model.partner); partner != kNone) axis.partner = partner;
    // No series has set the direction of this axis, so its stated side does.
    if (axis.kind == Kind{}) axis.is_upright = model.side == Direction::left || model.side == Direction::right;
    const ChartAxis& partner = *m_chart.axes[axis.partner].model;
    const bool has_boxes = m_has_boxes.contains(static_cast<uint32_t>(&axis - m_chart.axes.data()));
    axis.is_between = has_boxes || m_model.table || !partner.meets_middle;
    using Labels = ChartAxis::Labels;
    using Crossing = ChartAxis::Crossing;
    // High or low labels decide by themselves; otherwise the point of crossing does.
    const bool is_last =
        model.labels == Labels::high || (model.labels != Labels::low && model.crossing == Crossing::at_most);
    // A reversed partner swaps its ends. For an upright axis that crosses at the greatest value,
    // labels stand at the right, but at the left if the partner is reversed.
    const bool is_far = is_last != partner.is_reversed;
    axis.side = axis.is_upright ? is_far ? Direction::right : Direction::left
                : is_far        ? Direction::up
                                : Direction::down;
    if (axis.is_percent && (axis.format.empty() || axis.format == "General")) axis.format = "0%";
    // Names that are shown as plain numbers must not be moved by days.
    if (!Common::IsDateCode(axis.format)) axis.day_shift = 0;
  }

  // The greatest of three counts wins: that of the points, which MakePoints or MakeBins has set,
  // that of the names and that of a forecast. Blank points or names at the end thus keep their
  // room.
  void CountCategories(uint32_t place) {
    PreparedAxis& axis = m_chart.axes[place];
    if (!axis.model->has_categories) return;
    if (!axis.model->names.empty() && !axis.model->names[0].empty())
      axis.categories = std::max(axis.categories, std::min(axis.model->names[0].back().point + 1, kMostChartPoints));
    if (const auto forecast = m_forecasts.find(place); forecast != m_forecasts.end())
      axis.categories = std::max(axis.categories, forecast->second);
  }

  // Points

  void MakePoints(PreparedSeries& series) {
    const ChartSeries& model = *series.model;
    if (model.kind == Kind::histogram) return MakeBins(series);
    PreparedAxis& axis = m_chart.axes[series.along];
    // Without categories and without numbers in `across`, points are placed by their own number.
    const bool has_places = axis.model->has_categories || model.across.empty();
    const bool is_zero = model.stacking != Stacking::none || model.fills_area || m_model.blanks == ChartBlanks::zero;
    const bool fills_blanks = is_zero && !HasBoxes(model) && has_places;
    // The number that would continue the line without a break.
    uint32_t expected = 0;
    const auto add = [&](const ChartNumber& number, bool is_missing) {
      PreparedPoint point{.point = number.point,
                          .begins_piece = number.point != expected,
                          .is_missing = is_missing,
                          .along = double(number.point),
                          .value = number.value,
                          .to = number.value};
      expected = number.point + 1;
      if (axis.has_dates || !has_places) {
        const ChartNumber* along = FindPoint(axis.has_dates ? axis.days : model.across, number.point);
        // A point without a day or an x is left out. Since `expected` stays at its number, the
        // next point doesn't match it and begins a new piece.
        if (!along) return void(expected = number.point);
        point.along = along->value;
      } else if (!axis.model->has_categories) {
        // Without x values, points on an axis of numbers count from 1.
        point.along += 1;
      }
      series.points.push_back(point);
    };
    // With values at 0 and 3, points 1 and 2 are added as zeros before 3. They are marked as
    // missing, so error bars and trendlines pass over them. The limit holds for all series
    // together.
    const auto fill = [&](uint32_t end) {
      for (uint32_t i = expected; fills_blanks && i < end && m_filled < kMostFilled; ++i, ++m_filled) add({i, 0}, true);
    };
    series.points.reserve(model.values.size());
    for (const ChartNumber& number : model.values) fill(number.point), add(number, false);
    // Blanks after the last value are filled too, but a series without any values stays empty.
    if (!model.values.empty()) fill(CountPoints(model));
    if (m_model.blanks == ChartBlanks::spanned || is_zero)
      for (PreparedPoint& point : series.points) point.begins_piece = false;
    if (axis.has_dates) {
      // Sorting by day can change the order of the points, so breaks found by their numbers no
      // longer fit, and MarkGaps finds them anew from the days.
      std::ranges::stable_sort(series.points, {}, &PreparedPoint::along);
      if (m_model.blanks == ChartBlanks::gap && !is_zero) MarkGaps(series.points, axis.days, model.values);
    }
    // This comes after everything that clears or recomputes the marks: whatever happens to blanks,
    // the first point has to begin a piece.
    if (!series.points.empty()) series.points[0].begins_piece = true;
    if (axis.model->has_categories) axis.categories = std::max(axis.categories, CountPoints(model));
  }

  // The columns of a histogram have categories of their own.
  void MakeBins(PreparedSeries& series) {
    // The axis gets a changed copy of its model, because the model of the chart is constant. From
    // here on `axis.model` is the copy, with the ranges as names. Without any bins one empty
    // category remains.
    const std::vector<Bin> bins = CountBins(*series.model);
    ChartAxis axis = *m_chart.axes[series.along].model;
    ChartNames names;
    for (uint32_t i = 0; i < bins.size(); ++i) {
      names.push_back({i, bins[i].name});
      const double count = bins[i].count;
      series.points.push_back({.point = i, .along = double(i), .value = count, .to = count});
    }
    axis.names = {std::move(names)}, axis.has_categories = true;
    m_chart.m_made.push_back(std::make_unique<const ChartAxis>(std::move(axis)));
    PreparedAxis& prepared = m_chart.axes[series.along];
    prepared.model = m_chart.m_made.back().get();
    prepared.categories = std::max(static_cast<uint32_t>(bins.size()), 1u);
  }

  void PlaceStacks() {
    // The error bars of a series follow its own placing, as they start from the stacked ends of
    // its points.
    SeriesStacks stacks(m_chart.series);
    for (PreparedSeries& series : m_chart.series) {
      stacks.Place(series);
      AddErrors(series, stacks);
    }
  }

  // They stand at the ends of their stacks.
  void AddErrors(PreparedSeries& series, const SeriesStacks& stacks) {
    for (const ChartErrorBars& bars : series.model->error_bars) {
      std::vector<double> measured;
      // Upright bars measure the value, the others the place along the axis.
      for (const PreparedPoint& point : series.points) measured.push_back(bars.is_upright ? point.value : point.along);
      auto& spans = series.errors.emplace_back(FindErrorRanges(bars, series.points, measured));
      // Other spans are already in the numbers of their axis.
      if (!bars.is_upright || series.model->stacking == Stacking::none) continue;
      for (ErrorSpan& span : spans) {
        const PreparedPoint& point = series.points[span.point];
        // The base is where the point begins in its stack. With a value of 20, a part of 0.01 and
        // an end at 0.7, it is 0.5, and a span from 18 to 22 becomes 0.68 to 0.72.
        const double part = stacks.GetPart(series, point.point), base = point.to - point.value * part;
        span.from = base + span.from * part, span.to = base + span.to * part;
      }
    }
  }

  void AddTrend(PreparedSeries& series) {
    if (!series.model->trendline || series.points.empty()) return;
    const ChartTrendline& trendline = *series.model->trendline;
    PreparedAxis& axis = m_chart.axes[series.along];
    const bool has_names = axis.model->has_categories && !axis.has_dates;
    const double first = has_names ? 1 : 0;  // equations count categories from 1 on
    std::vector<Point> points;
    for (const PreparedPoint& point : series.points)
      if (!point.is_missing) points.push_back({point.along + first, point.value});
    if (points.empty()) return;
    // The first and the last point give the ends of the curve below, so they have to be in order.
    std::ranges::stable_sort(points, {}, &Point::x);
    const uint32_t count = CountPoints(*series.model);
    // With categories the curve covers all of them, even if the first or the last has no value.
    const double begin = has_names ? 1 : points.front().x, end = has_names ? count : points.back().x;
    series.trend = FitTrend(trendline, points, begin - trendline.backward, end + trendline.forward);
    // The third category has index 2 and is fitted as 3; its place on the axis is 2 again.
    for (Point& point : series.trend.curve) point.x -= first;
    if (!has_names) return;
    // With 10 points and 2 periods forward, the axis needs 12 categories. If several trendlines
    // share an axis, the farthest one counts. The clamp keeps the conversion to an integer within
    // its range.
    const auto beyond = static_cast<uint32_t>(std::nearbyint(std::clamp(trendline.forward, 0.0, 1e4)));
    m_forecasts[series.along] = std::max(m_forecasts[series.along], count + beyond);
  }

  void AddRanges(PreparedSeries& series) {
    // Values enter with their stacked ends, not their own numbers, so the range covers whole
    // stacks.
    PreparedAxis &along = m_chart.axes[series.along], &values = m_chart.axes[series.values];
    double most = -INFINITY;
    const PreparedPoint* longest = nullptr;
    for (const PreparedPoint& point : series.points) {
      along.range.Add(point.along), values.range.Add(point.to);
      if (point.to > most) most = point.to, longest = &point;
    }
    // Stacks of percents are measured from zero, even if all ends lie far above it.
    if (series.model->stacking == Stacking::percent) values.range.Add(0);
    for (size_t i = 0; i < series.errors.size(); ++i)
      for (const ErrorSpan& span : series.errors[i])
        for (const double end : {span.from, span.to})
          (series.model->error_bars[i].is_upright ? values : along).range.Add(end);
    for (const Point point : series.trend.curve) along.range.Add(point.x), values.range.Add(point.y);
    for (const ChartNumber& size : series.model->sizes) {
      // A negative size counts by its magnitude if such sizes are shown. The greatest one is
      // shared by all series of the chart.
      const double shown = series.model->shows_negative_sizes ? std::abs(size.value) : size.value;
      m_chart.largest_size = std::max(m_chart.largest_size, shown);
    }
    // Only the label of the point that reaches highest is asked, and one such series is enough for
    // the axis.
    values.needs_room_for_labels |= longest && NeedsRoom(*series.model, longest->point);
  }

  // As in FindLabels, labels of the point go before those of the series. Room is wanted only for
  // bars with labels beyond their ends in a format with %.
  static bool NeedsRoom(const ChartSeries& series, uint32_t point) {
    const ChartPoint* own = FindPoint(series.own, point);
    const Rare<ChartLabels>& labels = own && own->labels ? own->labels : series.labels;
    return series.kind == Kind::bars && labels && labels->IsSeen() && labels->place == ChartLabels::Place::outer_end &&
           labels->format.find('%') != std::string::npos;
  }

  PreparedChart& m_chart;
  const ChartModel& m_model;
  uint32_t m_filled = 0;                                  // points for missing values
  std::map<uint32_t, uint32_t> m_places;                  // of axes, by their ids
  std::map<std::pair<uint32_t, bool>, uint32_t> m_shown;  // instead of hidden ones, for bars and for others
  std::set<uint32_t> m_has_boxes;                         // axes
  std::map<uint32_t, uint32_t> m_forecasts;               // categories that trendlines reach
};

// The prepared series point into the model, so it has to stay in place as long as they are used.
PreparedChart::PreparedChart(const ChartModel& chart) : model(chart) { ChartPreparation(*this).Run(); }

// Dates ignore the level. Otherwise only names of the first level that are wholly numbers take the
// format of the axis, with the shift of days added; other names are shown as they are. A point
// without a name or a day gives an empty text.
std::string PreparedChart::ShowCategory(const PreparedAxis& axis, uint32_t category, size_t level) const {
  if (axis.has_dates) {
    const ChartNumber* day = FindPoint(axis.days, category);
    return day ? ShowNumber(day->value, axis.format) : std::string();
  }
  if (level >= axis.model->names.size()) return {};
  const ChartName* name = FindPoint(axis.model->names[level], category);
  if (!name || level > 0 || axis.format.empty() || axis.format == "General") return name ? name->text : std::string();
  const auto number = ReadNumber(name->text);
  return number ? ShowNumber(*number + axis.day_shift, axis.format) : name->text;
}

}  // namespace qox::Layout
