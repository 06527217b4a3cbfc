/*
 * Reads a line element into optionals, so that a value the file leaves out stays unset and LayOver
 * can keep the one from the layer below. GetDashPattern gives the dashes of a preset in widths of
 * the line, and SetDashes turns them into units, for which the shape must have its width and cap
 * by then.
 */
#include "ooxml/drawing/paint/FlowOutline.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using XML::Node;

FlowLineEnd ReadEnd(const Node* end) {
  using End = a::LineEndProperties;
  return end ? FlowLineEnd{end->Get(End::type), end->Get(End::w), end->Get(End::len)} : FlowLineEnd();
}

}  // namespace

FlowOutline ReadOutline(const Node& line, const opc::Part* part) {
  FlowOutline outline{.width = line.Get(a::LineProperties::w),
                      .fill = FindFill(line, part),
                      .cap = line.Get(a::LineProperties::cap),
                      .head = ReadEnd(line.Child(a::el::headEnd)),
                      .tail = ReadEnd(line.Child(a::el::tailEnd))};
  if (const Node* dash = line.Child(a::el::prstDash)) outline.dash = dash->Get(a::PresetLineDashProperties::val);
  for (const XML::Name join : {a::el::round, a::el::bevel, a::el::miter})
    if (line.Child(join)) outline.join = join;
  return outline;
}

void LayOver(FlowOutline& base, const FlowOutline& top) {
  Overlay(base, top);
  // kFields of FlowOutline leaves out the two ends, so they are laid over on their own, field by
  // field: a type from top can meet a width from base.
  Overlay(base.head, top.head);
  Overlay(base.tail, top.tail);
}

std::vector<double> GetDashPattern(std::optional<XML::Token> preset) {
  struct Row {
    XML::Token name;
    std::initializer_list<double> dashes;
  };
  static const Row kRows[] = {
      {tok::dot, {1, 3}},
      {tok::dash, {4, 3}},
      {tok::lgDash, {8, 3}},
      {tok::dashDot, {4, 3, 1, 3}},
      {tok::lgDashDot, {8, 3, 1, 3}},
      {tok::lgDashDotDot, {8, 3, 1, 3, 1, 3}},
      {tok::sysDot, {1, 1}},
      {tok::sysDash, {3, 1}},
      {tok::sysDashDot, {3, 1, 1, 1}},
      {tok::sysDashDotDot, {3, 1, 1, 1, 1, 1}},
  };
  const Row* row = preset ? std::ranges::find(kRows, *preset, &Row::name) : std::end(kRows);
  return row == std::end(kRows) ? std::vector<double>() : std::vector<double>(row->dashes);
}

void SetDashes(const std::vector<double>& pattern, Layout::Shape& shape) {
  // Without a least width, a line of width 0 would get dashes and gaps of length 0.
  constexpr Layout::Unit kLeastWidth = 10;
  const double width = Layout::ToPoints(std::max(shape.width, kLeastWidth));
  // Round and square caps add half a width at both ends of a dash, so the dash is made one width
  // shorter and the gap one longer. With {4, 3} and a width of 2 points that gives 6 and 8 points
  // instead of 8 and 6.
  const double caps = shape.cap == Layout::Shape::Cap::butt ? 0 : 1;
  for (size_t i = 0; i < pattern.size(); ++i)
    shape.dashes.push_back(Layout::ToUnits({std::max(pattern[i] + (i % 2 ? caps : -caps), 0.) * width}));
}

}  // namespace qox::OOXML
