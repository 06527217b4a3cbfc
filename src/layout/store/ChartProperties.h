// What charts are written with, see StoredProperties.h.
#pragma once

#include "layout/elements/charts/Chart.h"
#include "layout/store/PropertyTable.h"

namespace qox::Layout {

// Ties the chart types to the names that their members have in stored JSON: one specialization of
// kProperties for a type, made of keys and pointers to members. The reader walks such a tuple,
// takes a key where the object has it and leaves the member alone where it hasn't. Structures
// inside others are read by the same walk, and a type without a table would count as one without
// members. The third argument, true, marks plain numbers, which the reader takes without its limit
// for lengths. Members can be renamed freely, but a changed key no longer finds the values in
// documents that are stored already.
template <>
inline constexpr std::tuple kProperties<ChartNumber>{
    Property{"Id", &ChartNumber::point},
    Property{"Value", &ChartNumber::value, true},
};
// The point is stored with each name, so entries with the Ids 0, 1 and 4 are still these points,
// though the last one is third in its list.
template <>
inline constexpr std::tuple kProperties<ChartName>{
    Property{"Id", &ChartName::point},
    Property{"Text", &ChartName::text},
};
// Color is a key of fills, too. That does no harm, as a table is matched against one JSON object:
// keys must differ within a table only.
template <>
inline constexpr std::tuple kProperties<ChartLine>{
    Property{"Color", &ChartLine::color},        Property{"Thickness", &ChartLine::width},
    Property{"LineCapType", &ChartLine::cap},    Property{"LineJoinType", &ChartLine::join},
    Property{"DashPattern", &ChartLine::dashes},
};
// Rotation stands for the angle here and for the turn of titles and axes elsewhere, so a key must
// be looked up in the table of its own type.
template <>
inline constexpr std::tuple kProperties<ChartGradient>{
    Property{"Style", &ChartGradient::type},
    Property{"Rotation", &ChartGradient::angle},
    Property{"GradientColor", &ChartGradient::stops},
};
// The two keys are read apart. An object with Color alone leaves a gradient that was there before;
// to remove one, its key must be stated.
template <>
inline constexpr std::tuple kProperties<ChartFill>{
    Property{"Color", &ChartFill::color},
    Property{"FillGradient", &ChartFill::gradient},
};
// An object with only XPosition and Width changes these two and leaves top and height as they
// were.
template <>
inline constexpr std::tuple kProperties<ChartPlace>{
    Property{"XPosition", &ChartPlace::left},
    Property{"YPosition", &ChartPlace::top},
    Property{"Width", &ChartPlace::width},
    Property{"Height", &ChartPlace::height},
};
// Number leads to the box of the title, while the same key in ChartSeries is a count of points;
// nothing links the two.
template <>
inline constexpr std::tuple kProperties<ChartTitle>{
    Property{"Number", &ChartTitle::box},
    Property{"Rotation", &ChartTitle::turn},
    Property{"Position", &ChartTitle::place},
    Property{"AllowOverlap", &ChartTitle::lies_above},
};
// Some keys say less than their members: Data are the days, AxisPosition is whether the axis meets
// the middle, and TitlePosition is a side. Id is what CrossAxisId of another axis and the two axis
// keys of a series refer to, so these have to change together. Once all keys are read, the reader
// cuts names to kMostCategoryLevels and puts the points of each level and of the days in order.
template <>
inline constexpr std::tuple kProperties<ChartAxis>{
    Property{"Id", &ChartAxis::id},
    Property{"CrossAxisId", &ChartAxis::partner},
    Property{"IsCategoryAxis", &ChartAxis::has_categories},
    Property{"TimeAxis", &ChartAxis::has_dates},
    Property{"ShowAxis", &ChartAxis::is_shown},
    Property{"Reversed", &ChartAxis::is_reversed},
    Property{"AxisPosition", &ChartAxis::meets_middle},
    Property{"TitlePosition", &ChartAxis::side},
    Property{"Crossing", &ChartAxis::crossing},
    Property{"CrossAtValue", &ChartAxis::crossing_value, true},
    Property{"MinValue", &ChartAxis::least},
    Property{"MaxValue", &ChartAxis::most},
    Property{"MajorUnit", &ChartAxis::step},
    Property{"MinorUnit", &ChartAxis::small_step},
    Property{"LogBase", &ChartAxis::log_base},
    Property{"DisplayUnit", &ChartAxis::display_unit, true},
    Property{"BaseTimeUnit", &ChartAxis::base_unit},
    Property{"MajorTimeUnit", &ChartAxis::step_unit},
    Property{"MinorTimeUnit", &ChartAxis::small_step_unit},
    Property{"Categories", &ChartAxis::names},
    Property{"Data", &ChartAxis::days},
    Property{"IntervalBetweenMarks", &ChartAxis::marks_every},
    Property{"IntervalBetweenLabels", &ChartAxis::labels_every},
    Property{"ColumnGapWidth", &ChartAxis::gap},
    Property{"SeriesOverlap", &ChartAxis::overlap},
    Property{"TickLabelPosition", &ChartAxis::labels},
    Property{"FormatCode", &ChartAxis::format},
    Property{"Rotation", &ChartAxis::turn},
    Property{"LabelParagraphStyle", &ChartAxis::style},
    Property{"TickMark", &ChartAxis::ticks},
    Property{"MinorTickMark", &ChartAxis::small_ticks},
    Property{"Line", &ChartAxis::line},
    Property{"MajorGridlinesObject", &ChartAxis::grid},
    Property{"MinorGridlinesObject", &ChartAxis::small_grid},
    Property{"Title", &ChartAxis::title},
};
// What a label shows is stored as five separate switches, so each mixture is possible, such as
// value and percentage together. The three keys for its place, LabelPosition, Offset and Position,
// don't replace each other either.
template <>
inline constexpr std::tuple kProperties<ChartLabels>{
    Property{"ShowValue", &ChartLabels::shows_value},
    Property{"ShowPercentage", &ChartLabels::shows_percent},
    Property{"ShowCategoryName", &ChartLabels::shows_category},
    Property{"ShowSeriesName", &ChartLabels::shows_series},
    Property{"ShowBubbleSize", &ChartLabels::shows_size},
    Property{"SpecificValue", &ChartLabels::text},
    Property{"Separator", &ChartLabels::separator},
    Property{"FormatCode", &ChartLabels::format},
    Property{"LabelPosition", &ChartLabels::place},
    Property{"Offset", &ChartLabels::offset},
    Property{"Position", &ChartLabels::corner},
    Property{"ParagraphStyle", &ChartLabels::style},
    Property{"Background", &ChartLabels::fill},
    Property{"Border", &ChartLabels::line},
};
// Fill and border have longer keys here than in points and series. Under plain Fill or Line
// nothing would be found, and the marker would keep what it had.
template <>
inline constexpr std::tuple kProperties<ChartMarker>{
    Property{"MarkerStyle", &ChartMarker::kind},
    Property{"MarkerSize", &ChartMarker::size},
    Property{"MarkerFill", &ChartMarker::fill},
    Property{"MarkerBorder", &ChartMarker::line},
};
// Most keys are those of ChartSeries, but not the one of the marker: it is MarkerData here and
// Marker there, where MarkerData holds the sizes instead.
template <>
inline constexpr std::tuple kProperties<ChartPoint>{
    Property{"Id", &ChartPoint::point},          Property{"Fill", &ChartPoint::fill},
    Property{"Line", &ChartPoint::line},         Property{"PointExplosion", &ChartPoint::pulled_out},
    Property{"MarkerData", &ChartPoint::marker}, Property{"DataLabel", &ChartPoint::labels},
};
// The keys are read whatever TrendlineType says. A line of another type can so carry an order and
// a period, and they are still there when the type changes back.
template <>
inline constexpr std::tuple kProperties<ChartTrendline>{
    Property{"TrendlineType", &ChartTrendline::kind},
    Property{"Name", &ChartTrendline::name},
    Property{"Line", &ChartTrendline::line},
    Property{"ForwardForecastPeriods", &ChartTrendline::forward},
    Property{"BackwardForecastPeriods", &ChartTrendline::backward},
    Property{"Intercept", &ChartTrendline::intercept},
    Property{"PolylineOrder", &ChartTrendline::order},
    Property{"MovingAvgPeriod", &ChartTrendline::period},
    Property{"DisplayEquation", &ChartTrendline::shows_equation},
    Property{"DisplayRSqr", &ChartTrendline::shows_r_squared},
    Property{"FormatCode", &ChartTrendline::format},
    Property{"SpecificValue", &ChartTrendline::text},
    Property{"Offset", &ChartTrendline::offset},
    Property{"ParagraphStyle", &ChartTrendline::style},
};
// Minus and plus are lists of their own and may differ in length; the reader puts each in order
// when all keys are read. Value is a plain number and comes in without a limit.
template <>
inline constexpr std::tuple kProperties<ChartErrorBars>{
    Property{"IsVertical", &ChartErrorBars::is_upright},   Property{"ErrorBarsType", &ChartErrorBars::ends},
    Property{"ValueType", &ChartErrorBars::amount},        Property{"Value", &ChartErrorBars::value, true},
    Property{"CustomMinusValues", &ChartErrorBars::minus}, Property{"CustomPlusValues", &ChartErrorBars::plus},
    Property{"ShowEndCaps", &ChartErrorBars::has_caps},    Property{"Line", &ChartErrorBars::line},
};
// BinSize and NumBins may both be there. Both are taken then, and the table doesn't say which one
// counts.
template <>
inline constexpr std::tuple kProperties<ChartBins>{
    Property{"Underflow", &ChartBins::underflow},
    Property{"Overflow", &ChartBins::overflow},
    Property{"BinSize", &ChartBins::width},
    Property{"NumBins", &ChartBins::count},
    Property{"ClosedRight", &ChartBins::closes_right},
};
// Four keys hold points: Data the values, DataDomain what lies across, MarkerData the sizes and
// Children the series' own ones. The reader puts each of them in order after the last key. Number
// is only a count and is cut to kMostChartPoints, so it may differ from the length of these lists.
template <>
inline constexpr std::tuple kProperties<ChartSeries>{
    Property{"Option", &ChartSeries::kind},
    Property{"DisplayType", &ChartSeries::look},
    Property{"Grouping", &ChartSeries::stacking},
    Property{"GroupIndex", &ChartSeries::group},
    Property{"FillArea", &ChartSeries::fills_area},
    Property{"SmoothLine", &ChartSeries::is_smooth},
    Property{"ShowInLegend", &ChartSeries::is_in_legend},
    Property{"Index", &ChartSeries::number},
    Property{"DomainAxisId", &ChartSeries::names_axis},
    Property{"ValueAxisId", &ChartSeries::values_axis},
    Property{"Name", &ChartSeries::name},
    Property{"Data", &ChartSeries::values},
    Property{"DataDomain", &ChartSeries::across},
    Property{"MarkerData", &ChartSeries::sizes},
    Property{"Number", &ChartSeries::points},
    Property{"FormatCode", &ChartSeries::format},
    Property{"Fill", &ChartSeries::fill},
    Property{"Line", &ChartSeries::line},
    Property{"Marker", &ChartSeries::marker},
    Property{"PointExplosion", &ChartSeries::pulled_out},
    Property{"BubbleScale", &ChartSeries::bubble_scale},
    Property{"BubbleSizeRepresentsArea", &ChartSeries::sizes_are_areas},
    Property{"DisplayNegativeMarker", &ChartSeries::shows_negative_sizes},
    Property{"Children", &ChartSeries::own},
    Property{"DataLabel", &ChartSeries::labels},
    Property{"Trendline", &ChartSeries::trendline},
    Property{"ErrorBars", &ChartSeries::error_bars},
    Property{"Binning", &ChartSeries::bins},
};
// LegendPosition is a side and Position a place; reading one doesn't clear the other. Entries to
// skip are listed here, apart from ShowInLegend, which stands in the series.
template <>
inline constexpr std::tuple kProperties<ChartLegend>{
    Property{"LegendPosition", &ChartLegend::side},
    Property{"Position", &ChartLegend::place},
    Property{"AllowOverlap", &ChartLegend::lies_above},
    Property{"EntriesToSkip", &ChartLegend::hidden},
    Property{"ParagraphStyle", &ChartLegend::style},
    Property{"Background", &ChartLegend::fill},
    Property{"Border", &ChartLegend::line},
};
// Switches like these are taken from JSON true and false only; a stored 1 leaves them as they
// were.
template <>
inline constexpr std::tuple kProperties<ChartDataTable>{
    Property{"ShowHorizontalBorder", &ChartDataTable::has_rows},
    Property{"ShowVerticalBorder", &ChartDataTable::has_columns},
    Property{"ShowOutline", &ChartDataTable::has_outline},
    Property{"ShowKeys", &ChartDataTable::shows_keys},
    Property{"Line", &ChartDataTable::line},
    Property{"ParagraphStyle", &ChartDataTable::style},
};
// Data are points here and not values as in ChartSeries. SplitPos is marked as a plain number, so
// it arrives just as it was stored.
template <>
inline constexpr std::tuple kProperties<ChartSplit>{
    Property{"IsPieOfPie", &ChartSplit::is_pie},    Property{"SplitType", &ChartSplit::kind},
    Property{"SplitPos", &ChartSplit::limit, true}, Property{"Data", &ChartSplit::points},
    Property{"GapWidth", &ChartSplit::gap},         Property{"SecondPieSize", &ChartSplit::size},
};
// The root of all tables above. Background and Border belong to the whole chart, the keys with
// PlotArea to its inner part. CountsFrom1904 must be kept with the days of the axes: the two date
// systems of spreadsheets differ by 1462 days, so without it dates would be four years off.
template <>
inline constexpr std::tuple kProperties<ChartModel>{
    Property{"DataSeries", &ChartModel::series},
    Property{"Axes", &ChartModel::axes},
    Property{"ParagraphStyle", &ChartModel::style},
    Property{"Background", &ChartModel::fill},
    Property{"Border", &ChartModel::line},
    Property{"Title", &ChartModel::title},
    Property{"Legend", &ChartModel::legend},
    Property{"DataTable", &ChartModel::table},
    Property{"PlotAreaPosition", &ChartModel::plot},
    Property{"PlotAreaPositionIncludesAxes", &ChartModel::plot_has_labels},
    Property{"PlotAreaFill", &ChartModel::plot_fill},
    Property{"PlotAreaBorder", &ChartModel::plot_line},
    Property{"DisplayBlanksAs", &ChartModel::blanks},
    Property{"CategoryFillColors", &ChartModel::colors},
    Property{"SeriesLines", &ChartModel::series_lines},
    Property{"HiLowLines", &ChartModel::high_low},
    Property{"HoleSize", &ChartModel::hole},
    Property{"FirstSliceAngle", &ChartModel::first_angle},
    Property{"OffsetPartInfo", &ChartModel::split},
    Property{"ElementPadding", &ChartModel::padding},
    Property{"CountsFrom1904", &ChartModel::counts_from_1904},
};
// The model has an object of its own, so its keys can't meet Type and Children, which the reader
// looks for in the object of the element.
template <>
inline constexpr std::tuple kProperties<Chart>{
    Property{"Chart", &Chart::model},
};

}  // namespace qox::Layout
