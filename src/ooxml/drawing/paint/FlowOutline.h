// The line around a shape, or that a connector is, as a file states it.
#pragma once

#include <tuple>

#include "layout/drawing/Shape.h"
#include "ooxml/drawing/paint/FlowFillProperties.h"

namespace qox::OOXML {

struct FlowLineEnd {  // an arrow head
  std::optional<XML::Token> type, width, length;

  static constexpr auto kFields = std::tuple(&FlowLineEnd::type, &FlowLineEnd::width, &FlowLineEnd::length);
};

struct FlowOutline {
  std::optional<XML::Emu> width = {};
  std::optional<FlowFillProperties> fill = {};
  std::optional<XML::Token> dash = {}, cap = {};
  std::optional<XML::Name> join = {};  // a:round, a:bevel or a:miter
  FlowLineEnd head = {}, tail = {};    // at its beginning and at its end

  static constexpr auto kFields =
      std::tuple(&FlowOutline::width, &FlowOutline::fill, &FlowOutline::dash, &FlowOutline::cap, &FlowOutline::join);
};

FlowOutline ReadOutline(const XML::Node& line, const opc::Part* part);  // a:ln, which lies in this part

void LayOver(FlowOutline& base, const FlowOutline& top);  // what is stated on top wins

// Lengths of dashes and gaps in turn, in widths of the line; empty for a solid one.
std::vector<double> GetDashPattern(std::optional<XML::Token> preset);
// The shape must have its width and its caps, which belong to the dashes.
void SetDashes(const std::vector<double>& pattern, Layout::Shape& shape);

}  // namespace qox::OOXML
