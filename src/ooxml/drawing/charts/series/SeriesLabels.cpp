/*
 * Reads what is drawn around the points of a series: labels, trendlines and error bars, and the
 * places of parts that were moved by hand. ReadLabels starts from labels that the caller passes in
 * and overwrites only what the node states, so general settings can be handed down to a single
 * label. ReadPlace takes positions within the chart, ReadOffset shifts from the usual position,
 * both from the same layout element. Tokens are translated by small tables, with a fallback for
 * those that are missing or unknown.
 */
#include "ooxml/drawing/charts/series/SeriesLabels.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/c15.h"
#include "ooxml/drawing/charts/look/ChartElements.h"
#include "ooxml/drawing/charts/series/SeriesData.h"
#include "ooxml/values/Extensions.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace c = XML::c;
namespace tok = XML::tok;
using Layout::ChartErrorBars;
using Layout::ChartLabels;
using Layout::ChartTrendline;
using XML::Node;

void ReadFlag(const Node& parent, XML::Name name, bool& into) {
  // A flag that isn't there must keep the value handed down, which is something else than a flag
  // that is off.
  if (parent.Child(name)) into = IsOn(&parent, name);
}

std::string ReadFormat(const Node& parent) {
  const Node* format = parent.Child(c::el::numFmt);
  // Empty text means that the label has no format of its own, as when it is linked to that of the
  // cells.
  if (!format || format->Get(c::NumFmt::sourceLinked).value_or(false)) return {};
  return format->Get(c::NumFmt::formatCode).value_or(StringRef()).ToStdString();
}

// A part of the width or height of the chart, by which a label was moved
Layout::Vec ReadOffset(const Node& label, Layout::Vec size) {
  const Node* layout = Descend(&label, c::el::layout, c::el::manualLayout);
  const auto read = [&](XML::Name name, Layout::Unit length) {
    const double part = ReadValue(layout, name, c::Double::val).value_or(0);
    // Limits the shift to one full length of the chart in either direction, which also keeps the
    // rounded value in range. On a width of 5000, a part of 0.1 gives 500, and a part of 3 counts
    // as 1.
    return static_cast<Layout::Unit>(std::lround(std::clamp(part, -1., 1.) * length));
  };
  return {read(c::el::x, size.x), read(c::el::y, size.y)};
}

// Text with fields has placeholders in their places. What they show is also said by the flags of the label.
bool HasFields(const Node& body) {
  for (XML::Walk paragraphs(body); const Node* paragraph = paragraphs.Next();)
    if (paragraph->Child(a::el::fld)) return true;
  return false;
}

}  // namespace

std::optional<std::string> ReadLetters(const Node& body) {
  std::string letters;
  bool has_runs = false;
  for (XML::Walk paragraphs(body); const Node* paragraph = paragraphs.Next();) {
    if (paragraph->GetName() != a::el::p) continue;
    // Breaks start only after the first run, so empty paragraphs at the top vanish while later
    // ones leave blank lines. Four paragraphs of which the first and third are empty, with A and B
    // in the others, give A, two breaks and B.
    if (has_runs) letters += '\n';
    for (XML::Walk runs(*paragraph); const Node* run = runs.Next();) {
      // Properties are no content. Anything else counts as a run, even a lone break, and makes the
      // result a text.
      if (run->GetName() == a::el::pPr || run->GetName() == a::el::endParaRPr) continue;
      has_runs = true;
      if (run->GetName() == a::el::br) letters += '\n';
      if (const Node* text = run->Child(a::el::t)) letters += text->Text().ToStdString();
    }
  }
  // No value means that there are no runs at all. Runs without letters give an empty text instead.
  return has_runs ? std::optional(letters) : std::nullopt;
}

ChartLabels::Place GetLabelPlace(std::optional<XML::Token> place) {
  using Place = ChartLabels::Place;
  constexpr TokenRow<Place> kPlaces[] = {
      {tok::ctr, Place::middle},       {tok::inEnd, Place::inner_end}, {tok::inBase, Place::inner_base},
      {tok::outEnd, Place::outer_end}, {tok::l, Place::left},          {tok::t, Place::above},
      {tok::r, Place::right},          {tok::b, Place::below},         {tok::bestFit, Place::best}};
  return Map(kPlaces, place, Place::usual);
}

ChartLabels ReadLabels(const Node& node, ChartLabels labels, const ChartLook& look, Layout::Vec size) {
  // A deleted label also loses all that was handed down, so the result is a fresh object and not
  // `labels`.
  if (IsOn(&node, c::el::delete_)) return {};
  ReadFlag(node, c::el::showVal, labels.shows_value);
  ReadFlag(node, c::el::showPercent, labels.shows_percent);
  ReadFlag(node, c::el::showCatName, labels.shows_category);
  ReadFlag(node, c::el::showSerName, labels.shows_series);
  ReadFlag(node, c::el::showBubbleSize, labels.shows_size);
  if (const Node* range = FindExtension(node.Child(c::el::extLst), XML::c15::el::showDataLabelsRange))
    labels.shows_cell = range->Get(c::Boolean::val).value_or(true);
  const Node* text = Descend(&node, c::el::tx, c::el::rich);
  // Own text replaces the one handed down even if it is empty. Where it has fields, the flags read
  // above say what to show.
  if (text && !HasFields(*text)) labels.text = ReadLetters(*text).value_or("");
  if (const Node* separator = node.Child(c::el::separator)) labels.separator = separator->Text().ToStdString();
  if (node.Child(c::el::numFmt)) labels.format = ReadFormat(node);
  if (const auto place = ReadValue(&node, c::el::dLblPos, c::DLblPos::val)) labels.place = GetLabelPlace(place);
  const Layout::ChartPlace place = ReadPlace(&node);
  labels.corner.left = place.left, labels.corner.top = place.top;
  // Left and top are set only if the layout states edges. Otherwise the same x and y are a shift,
  // so they are read a second time as such.
  if (labels.corner.IsOpen()) labels.offset = ReadOffset(node, size);
  if (auto style = look.GetStyle(&node)) labels.style = std::move(style);
  // Once the label has shape properties, fill and line are both replaced. One that they don't
  // state falls back to the plain default and not to the value handed down.
  if (const Node* own = node.Child(c::el::spPr)) {
    labels.fill = look.GetFill(own, 0);
    labels.line = look.GetLine(own, {});
  }
  return labels;
}

Layout::ChartPlace ReadPlace(const Node* parent, bool is_plot) {
  const Node* layout = Descend(parent, c::el::layout, c::el::manualLayout);
  if (!layout) return {};
  Layout::ChartPlace place;
  // Places that are no edges say how far a part was moved from where it stands anyhow.
  const auto read = [&](XML::Name name, XML::Name mode, bool needs_edge) -> std::optional<double> {
    const bool is_edge = ReadValue(layout, mode, c::LayoutMode::val) == tok::edge;
    const std::optional<double> part = ReadValue(layout, name, c::Double::val);
    // Parts outside 0 to 1 count as not stated, and the comparisons drop NaN as well. Only left
    // and top may insist on an edge, since a length is usable in both modes.
    return part && (is_edge || !needs_edge) && *part >= 0 && *part <= 1 ? part : std::nullopt;
  };
  place.left = read(c::el::x, c::el::xMode, !is_plot);
  place.top = read(c::el::y, c::el::yMode, !is_plot);
  place.width = read(c::el::w, c::el::wMode, false);
  place.height = read(c::el::h, c::el::hMode, false);
  // Lengths that are edges say where the part ends.
  if (place.width && ReadValue(layout, c::el::wMode, c::LayoutMode::val) == tok::edge)
    *place.width -= place.left.value_or(0);
  // With a top of 0.2 and a bottom edge at 0.7, the height is 0.5. Without a top, the edge is
  // measured from 0. This has to come after top and height are read.
  if (place.height && ReadValue(layout, c::el::hMode, c::LayoutMode::val) == tok::edge)
    *place.height -= place.top.value_or(0);
  // An end that lies before the start gives a negative length, such as 0.4 - 0.6 = -0.2. It is
  // dropped, while left and top remain.
  if (place.width && *place.width <= 0) place.width.reset();
  if (place.height && *place.height <= 0) place.height.reset();
  return place;
}

ChartTrendline ReadTrendline(const Node& node, const Layout::ChartSeries& series, const ChartLook& look,
                             Layout::Vec size) {
  using Kind = ChartTrendline::Kind;
  constexpr TokenRow<Kind> kKinds[] = {{tok::exp, Kind::exponential}, {tok::linear, Kind::linear},
                                       {tok::log, Kind::logarithmic}, {tok::movingAvg, Kind::moving_average},
                                       {tok::poly, Kind::polynomial}, {tok::power, Kind::power}};
  constexpr TokenRow<const char*> kNames[] = {{tok::exp, "Expon."},
                                              {tok::log, "Log."},
                                              {tok::movingAvg, "Mov. Avg."},
                                              {tok::poly, "Poly."},
                                              {tok::power, "Power"}};
  ChartTrendline line;
  const auto kind = ReadValue(&node, c::el::trendlineType, c::TrendlineType::val);
  // A missing or unknown kind is drawn as a straight line, and the name below says "Linear" for it
  // in the same way.
  line.kind = Map(kKinds, kind, Kind::linear);
  const Node* name = node.Child(c::el::name);
  const auto period = ReadValue(&node, c::el::period, c::Period::val);
  if (name) {
    line.name = name->Text().ToStdString();
  } else {
    // A moving average with period 3 over the series Sales is called "3 per. Mov. Avg. (Sales)".
    // The other kinds have no number in front.
    if (line.kind == Kind::moving_average && period) line.name = std::to_string(*period) + " per. ";
    line.name += std::string(Map(kNames, kind, "Linear")) + " (" + series.name + ")";
  }
  const uint32_t outline = look.GetNumberedStyle().GetOutlineColor(look.GetColors());
  // An outline of 0 means that the numbered style has no colour for it, so the line is black.
  line.line = look.GetLine(node.Child(c::el::spPr), {outline ? outline : 0xFF000000, 30});
  // Negative lengths become 0, and the upper limit keeps huge ones from stretching the line
  // without end.
  line.forward = std::clamp(ReadValue(&node, c::el::forward, c::Double::val).value_or(0), 0., 1e6);
  line.backward = std::clamp(ReadValue(&node, c::el::backward, c::Double::val).value_or(0), 0., 1e6);
  line.intercept = ReadValue(&node, c::el::intercept, c::Double::val);
  // Without an order the polynomial is quadratic. An order of 1 is raised to 2, and one of 9 is
  // lowered to 6.
  line.order = std::clamp(ReadValue(&node, c::el::order, c::Order::val).value_or(2), 2u, 6u);
  // An average over fewer than two points would only repeat the values, so 2 is both the default
  // and the least.
  line.period = std::max(period.value_or(2), 2u);
  line.shows_equation = IsOn(&node, c::el::dispEq);
  line.shows_r_squared = IsOn(&node, c::el::dispRSqr);
  if (const Node* label = node.Child(c::el::trendlineLbl)) {
    line.format = ReadFormat(*label);
    line.style = look.GetStyle(label);
    line.offset = ReadOffset(*label, size);
    if (const Node* text = Descend(label, c::el::tx, c::el::rich)) line.text = ReadLetters(*text).value_or("");
  }
  return line;
}

ChartErrorBars ReadErrorBars(const Node& node, const ChartLook& look) {
  using Amount = ChartErrorBars::Amount;
  using Ends = ChartErrorBars::Ends;
  constexpr TokenRow<Amount> kAmounts[] = {{tok::cust, Amount::own},
                                           {tok::percentage, Amount::percent},
                                           {tok::stdDev, Amount::deviation},
                                           {tok::stdErr, Amount::standard_error}};
  constexpr TokenRow<Ends> kEnds[] = {{tok::minus, Ends::minus}, {tok::plus, Ends::plus}};
  ChartErrorBars bars;
  // Only an explicit x makes the bars level; without a direction they stand upright.
  bars.is_upright = ReadValue(&node, c::el::errDir, c::ErrDir::val) != tok::x;
  bars.ends = Map(kEnds, ReadValue(&node, c::el::errBarType, c::ErrBarType::val), Ends::both);
  // The table leaves fixed amounts out, since they are the fallback for whatever it doesn't list.
  bars.amount = Map(kAmounts, ReadValue(&node, c::el::errValType, c::ErrValType::val), Amount::fixed);
  bars.value = ReadValue(&node, c::el::val, c::Double::val).value_or(0);
  // A missing child is passed on as null and gives an empty list, so bars of the other kinds need
  // no case of their own.
  bars.plus = ReadNumbers(node.Child(c::el::plus), look.GetHost());
  bars.minus = ReadNumbers(node.Child(c::el::minus), look.GetHost());
  bars.has_caps = !IsOn(&node, c::el::noEndCap);
  bars.line = look.GetLine(node.Child(c::el::spPr), {0xFF000000, 30});
  return bars;
}

}  // namespace qox::OOXML
