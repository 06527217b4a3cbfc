// The values that enumerations have, for those who read some.
#pragma once

#include <utility>

#include "layout/document/FlowDocument.h"
#include "layout/elements/ElementTypes.h"

namespace qox::Layout {

// The first and the last value of each enumeration
template <class E>
constexpr std::pair<E, E> kRange{};
// Both ends belong to the range, the lower one first. Enumerations are written as bare int32_t
// numbers, so whoever reads one can meet any number and needs the ends before casting it. This
// works as long as the values between them have no gaps, and a value added behind the last one has
// to take its place here. Without a specialization the pair above holds zero twice and the
// compiler doesn't complain, so only 0 would pass.
template <>
inline constexpr std::pair kRange<Alignment>{Alignment::none, Alignment::end};
template <>
inline constexpr std::pair kRange<Justification>{Justification::start, Justification::distribute};
template <>
inline constexpr std::pair kRange<LineHeightRule>{LineHeightRule::multiple, LineHeightRule::exactly};
// The upper end is in use itself: the test has a tab at 100 that is aligned decimal, so a
// comparison has to let the last value through.
template <>
inline constexpr std::pair kRange<TabAlignment>{TabAlignment::start, TabAlignment::decimal};
template <>
inline constexpr std::pair kRange<Overflow>{Overflow::breaks, Overflow::hashes};
template <>
inline constexpr std::pair kRange<Emphasis>{Emphasis::none, Emphasis::circle};
template <>
inline constexpr std::pair kRange<Underline>{Underline::none, Underline::two_waves};
template <>
inline constexpr std::pair kRange<LineKind>{LineKind::plain, LineKind::lowered};
template <>
inline constexpr std::pair kRange<NumberFormat>{NumberFormat::none, NumberFormat::ideograph_zodiac_traditional};
template <>
inline constexpr std::pair kRange<ItemChange>{ItemChange::none, ItemChange::removed};
template <>
inline constexpr std::pair kRange<DocumentKind>{DocumentKind::plain, DocumentKind::slides};
template <>
inline constexpr std::pair kRange<Excess>{Excess::makes_higher, Excess::is_cut};
// Enumerations inside other types are looked up by their own type, so each needs its own entry,
// whatever there is for the type around it.
template <>
inline constexpr std::pair kRange<FloatPlace::From>{FloatPlace::From::page, FloatPlace::From::outer_margin};
template <>
inline constexpr std::pair kRange<Wrap>{Wrap::none, Wrap::above_and_below};
template <>
inline constexpr std::pair kRange<Section::Start>{Section::Start::page, Section::Start::column};
template <>
inline constexpr std::pair kRange<Section::FirstPage>{Section::FirstPage::any, Section::FirstPage::even};
template <>
inline constexpr std::pair kRange<PageBorder::Pages>{PageBorder::Pages::all, PageBorder::Pages::all_but_first};
template <>
inline constexpr std::pair kRange<LineNumbers::Restart>{LineNumbers::Restart::on_each_page,
                                                        LineNumbers::Restart::never};
// Kind is the type, but its values are reached through ColumnWidth itself.
template <>
inline constexpr std::pair kRange<ColumnWidth::Kind>{ColumnWidth::automatic, ColumnWidth::fixed};
template <>
inline constexpr std::pair kRange<Shape::Cap>{Shape::Cap::butt, Shape::Cap::square};
template <>
inline constexpr std::pair kRange<Shape::Join>{Shape::Join::miter, Shape::Join::bevel};
template <>
inline constexpr std::pair kRange<Blend>{Blend::normal, Blend::hard_light};
template <>
inline constexpr std::pair kRange<Gradient::Type>{Gradient::Type::linear, Gradient::Type::radial};
// The last value can be read though the function behind such a field can't be written; the writer
// may store a text that the function gave beside it.
template <>
inline constexpr std::pair kRange<Field::Shows>{Field::Shows::page, Field::Shows::computed};
template <>
inline constexpr std::pair kRange<Direction>{Direction::left, Direction::down};
template <>
inline constexpr std::pair kRange<ChartTicks>{ChartTicks::none, ChartTicks::outside};
template <>
inline constexpr std::pair kRange<ChartTimeUnit>{ChartTimeUnit::none, ChartTimeUnit::years};
template <>
inline constexpr std::pair kRange<ChartBlanks>{ChartBlanks::gap, ChartBlanks::zero};
// Here none stands last, while Alignment and Wrap begin with it. The ends follow the order of the
// values and not their meaning, so 0 can't be taken for none everywhere.
template <>
inline constexpr std::pair kRange<ChartAxis::Labels>{ChartAxis::Labels::beside_axis, ChartAxis::Labels::none};
template <>
inline constexpr std::pair kRange<ChartAxis::Crossing>{ChartAxis::Crossing::automatic, ChartAxis::Crossing::at_most};
template <>
inline constexpr std::pair kRange<ChartLabels::Place>{ChartLabels::Place::usual, ChartLabels::Place::best};
template <>
inline constexpr std::pair kRange<ChartMarker::Kind>{ChartMarker::Kind::none, ChartMarker::Kind::cross};
template <>
inline constexpr std::pair kRange<ChartTrendline::Kind>{ChartTrendline::Kind::exponential, ChartTrendline::Kind::power};
template <>
inline constexpr std::pair kRange<ChartErrorBars::Ends>{ChartErrorBars::Ends::both, ChartErrorBars::Ends::plus};
template <>
inline constexpr std::pair kRange<ChartErrorBars::Amount>{ChartErrorBars::Amount::fixed, ChartErrorBars::Amount::own};
// Kind, Look and Stacking of a series are separate enumerations, so a number that fits one of them
// may lie outside another.
template <>
inline constexpr std::pair kRange<ChartSeries::Kind>{ChartSeries::Kind::columns, ChartSeries::Kind::sunburst};
template <>
inline constexpr std::pair kRange<ChartSeries::Look>{ChartSeries::Look::boxes, ChartSeries::Look::stock};
template <>
inline constexpr std::pair kRange<ChartSeries::Stacking>{ChartSeries::Stacking::none, ChartSeries::Stacking::percent};
template <>
inline constexpr std::pair kRange<ChartLegend::Side>{ChartLegend::Side::left, ChartLegend::Side::corner};
template <>
inline constexpr std::pair kRange<ChartSplit::Kind>{ChartSplit::Kind::percent, ChartSplit::Kind::own};

}  // namespace qox::Layout
