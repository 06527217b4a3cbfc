/*
 * Turns one cx:series into a series of the chart model. The series names its data by id, and that
 * data gives numbers and names. A sunburst then splits its names into levels, columns with an
 * aggregation are summed by name, and other columns become a histogram. Looks come next, those of
 * the series before those of single points, which fall back on them. At the end the series is tied
 * to its axes and appended.
 */
#include "ooxml/drawing/charts/series/ExtendedSeries.h"

#include <map>

#include "base/core/Exception.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/cs.h"
#include "io/schema/office/cx.h"
#include "ooxml/drawing/charts/look/ChartElements.h"
#include "ooxml/drawing/charts/series/SeriesData.h"
#include "ooxml/drawing/charts/series/SeriesLabels.h"

namespace qox::OOXML {

namespace {

namespace cs = XML::cs;
namespace cx = XML::cx;
namespace tok = XML::tok;
using Layout::ChartAxis;
using Layout::ChartNames;
using Layout::ChartSeries;
using XML::Node;

constexpr uint32_t kWhite = 0xFFFFFFFF;

const Node* FindData(const Node& series, const Node* chart_data) {
  // Both sides are optional values, so a series without cx:dataId finds the first data that has no
  // id either.
  const auto id = ReadValue(&series, cx::el::dataId, cx::DataId::val);
  for (const Node* data = chart_data ? chart_data->First() : nullptr; data; data = data->Next())
    if (data->GetName() == cx::el::data && data->Get(cx::Data::id) == id) return data;
  return nullptr;
}

// Sheets have the cells of all levels in one list, row by row, with the finest names at the end of each row.
void SplitRows(uint32_t rows, std::vector<ChartNames>& levels) {
  // Names that came in several levels are split already and stay as they are.
  if (levels.size() != 1 || levels[0].empty() || rows == 0) return;
  // Names are in the order of their points, so the last one tells the number of columns: with 4
  // rows and a last point of 11, it is 11 / 4 + 1 = 3.
  const uint32_t columns = levels[0].back().point / rows + 1;
  if (columns < 2 || columns > Layout::kMostCategoryLevels) return;
  std::vector<ChartNames> split(columns);
  // With 3 columns, point 7 stands in row 2 and column 1, so it becomes point 2 of level 3 - 1 - 1
  // = 1. The last column becomes level 0, which is the one next to the axis.
  for (Layout::ChartName& name : levels[0])
    split[columns - 1 - name.point % columns].push_back({name.point / columns, std::move(name.text)});
  levels = std::move(split);
}

Layout::ChartBins ReadBins(const Node& node) {
  Layout::ChartBins bins;
  // A bound that isn't finite counts as not stated.
  const auto read = [&node](XML::Attribute<double> attribute) {
    const auto value = node.Get(attribute);
    return value && std::isfinite(*value) ? value : std::nullopt;
  };
  bins.underflow = read(cx::Binning::underflow);
  bins.overflow = read(cx::Binning::overflow);
  // Without the attribute, a value on the border of two bins belongs to the lower one.
  bins.closes_right = node.Get(cx::Binning::intervalClosed).value_or(tok::r) == tok::r;
  bins.count = ReadValue(&node, cx::el::binCount, cx::UnsignedIntVal::val);
  bins.width = ReadValue(&node, cx::el::binSize, cx::DoubleVal::val);
  return bins;
}

// One column for each name, in the order in which they come first
void SumCategories(ChartSeries& series, std::vector<ChartNames>& names) {
  Layout::ChartNumbers sums;
  ChartNames categories;
  std::map<std::string, uint32_t> places;
  // Names a, b, a with the values 1, 2, 3 give a the place 0 and b the place 1. The third number
  // finds a again, so the sums are 4 and 2.
  for (const Layout::ChartNumber& number : series.values) {
    const Layout::ChartName* name = names.empty() ? nullptr : Layout::FindPoint(names[0], number.point);
    const auto place = static_cast<uint32_t>(sums.size());
    // emplace leaves a name that is there already alone, so `known` holds the right place whether
    // the name is new or not. Values without a name share the empty one and so a single column.
    const auto [known, is_new] = places.emplace(name ? name->text : std::string(), place);
    if (is_new) sums.push_back({place, 0}), categories.push_back({place, known->first});
    sums[known->second].value += number.value;
  }
  // Finite numbers can still add up to infinity. Such sums may go only after the loop, which uses
  // places as indexes into `sums`. Their categories stay, so the other columns keep their places.
  std::erase_if(sums, [](const Layout::ChartNumber& sum) { return !std::isfinite(sum.value); });
  series.values = std::move(sums), series.points = static_cast<uint32_t>(categories.size());
  names = {std::move(categories)};
}

Layout::ChartLabels ReadExtendedLabels(const Node& node, bool is_sunburst, const ExtendedLook& look) {
  Layout::ChartLabels labels;
  const Node* shown = node.Child(cx::el::visibility);
  // A missing element and a missing attribute both lead to the usual value: numbers are shown
  // except in sunbursts, names aren't.
  const auto shows = [shown](XML::Attribute<bool> attribute, bool usual) {
    return shown ? shown->Get(attribute).value_or(usual) : usual;
  };
  labels.shows_value = shows(cx::DataLabelVisibilities::value, !is_sunburst);
  labels.shows_category = shows(cx::DataLabelVisibilities::categoryName, false);
  labels.shows_series = shows(cx::DataLabelVisibilities::seriesName, false);
  labels.place = GetLabelPlace(node.Get(cx::DataLabels::pos));
  if (const Node* format = node.Child(cx::el::numFmt);
      format && !format->Get(cx::NumberFormat::sourceLinked).value_or(false))
    labels.format = format->Get(cx::NumberFormat::formatCode).value_or(StringRef()).ToStdString();
  labels.style = look.GetStyle(&node, cs::el::dataLabel);
  // Fill and line go past the style part by way of GetBase(), so of the style entry only the text
  // counts here.
  labels.fill = look.GetBase().GetFill(node.Child(cx::el::spPr), 0);
  labels.line = look.GetBase().GetLine(node.Child(cx::el::spPr), {});
  return labels;
}

// Needs the final fill and line of the series, since a point that states only one of the two takes
// the other from there.
void ReadPoints(const Node& node, const ExtendedLook& look, ChartSeries& series) {
  for (const Node* child = node.First(); child; child = child->Next()) {
    const Node* own = child->GetName() == cx::el::dataPt ? child->Child(cx::el::spPr) : nullptr;
    if (!own) continue;
    series.own.push_back({.point = child->Get(cx::DataPoint::idx).value_or(0),
                          .fill = look.GetBase().GetFill(own, series.fill.color),
                          .line = look.GetBase().GetLine(own, series.line)});
  }
  Layout::OrderPoints(series.own);
}

const ChartAxis* FindAxis(const Layout::ChartModel& chart, bool has_categories) {
  const auto found = std::ranges::find(chart.axes, has_categories, &ChartAxis::has_categories);
  return found == chart.axes.end() ? nullptr : &*found;
}

ChartAxis& GetNamesAxis(Layout::ChartModel& chart) {
  // FindAxis gives a pointer to const. Its distance from the start of the vector leads to the same
  // axis in a form that can be changed.
  if (const ChartAxis* axis = FindAxis(chart, true)) return chart.axes[axis - chart.axes.data()];
  ChartAxis hidden;
  // One more than the highest id can't clash with an axis of the chart: beside 1 and 2, the hidden
  // one gets 3.
  for (const ChartAxis& axis : chart.axes) hidden.id = std::max(hidden.id, axis.id);
  ++hidden.id;
  hidden.has_categories = true, hidden.is_shown = false, hidden.gap = 0;
  return chart.axes.emplace_back(std::move(hidden));
}

}  // namespace

void ReadExtendedSeries(const Node& node, const Node* chart_data, const ExtendedLook& look, Layout::ChartModel& into) {
  const auto kind = node.Get(cx::Series::layoutId);
  const bool is_sunburst = kind == tok::sunburst;
  QOX_REQUIRE(is_sunburst || kind == tok::clusteredColumn, "charts of this kind aren't drawn");
  const Node* data = FindData(node, chart_data);
  QOX_REQUIRE(data, "a series has no data");

  const iDrawingHost& host = look.GetBase().GetHost();
  const Node *numbers = data->Child(cx::el::numDim), *layout = node.Child(cx::el::layoutPr);
  ChartSeries series;
  series.name = ReadNameOf(Descend(&node, cx::el::tx, cx::el::txData), host);
  series.number = series.group = static_cast<uint32_t>(into.series.size());
  series.values = ReadNumbers(numbers, host);
  series.format = ReadNumberFormat(numbers);
  // The stated count may be missing or too low. If it is 3 and the last number is point 4, there
  // are 5 points.
  series.points = std::max(CountPoints(numbers), series.values.empty() ? 0 : series.values.back().point + 1);
  std::vector<ChartNames> names = ReadNames(data->Child(cx::el::strDim), host, false);

  // Up to here `into` is unchanged, so a series that fails one of the checks leaves nothing behind
  // in the model.
  QOX_REQUIRE(!series.values.empty() && !(is_sunburst && names.empty()), "a series has no data");

  if (is_sunburst) {
    series.kind = ChartSeries::Kind::sunburst;
    SplitRows(series.points, names);
  } else if (Descend(layout, cx::el::aggregation)) {
    SumCategories(series, names);
  } else {
    series.kind = ChartSeries::Kind::histogram;
    series.format.clear();  // which is that of the values, and not of their counts
    if (const Node* bins = Descend(layout, cx::el::binning)) series.bins = ReadBins(*bins);
  }
  series.fill = look.GetFill(&node, cs::el::dataPoint, look.GetBase().GetSeriesColor(series.number, 1));
  series.line = look.GetLine(&node, cs::el::dataPoint, {is_sunburst ? kWhite : 0, 30});
  if (const Node* labels = node.Child(cx::el::dataLabels))
    series.labels = ReadExtendedLabels(*labels, is_sunburst, look);
  ReadPoints(node, look, series);

  const ChartAxis* values = FindAxis(into, false);
  // The id is copied before GetNamesAxis runs, because that may add an axis and so move the
  // others, which would leave `values` dangling.
  series.values_axis = ReadValue(&node, cx::el::axisId, cx::UnsignedIntVal::val).value_or(values ? values->id : 1);
  ChartAxis& axis = GetNamesAxis(into);
  series.names_axis = axis.id;
  // The first series that has names gives them to the axis. Those of later series are dropped.
  if (axis.names.empty()) axis.names = std::move(names);
  into.series.push_back(std::move(series));
}

}  // namespace qox::OOXML
