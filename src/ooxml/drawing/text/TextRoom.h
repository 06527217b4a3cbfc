// How text stands in a shape: what a:bodyPr says.
#pragma once

#include "layout/elements/boxes/Box.h"
#include "ooxml/drawing/paint/FlowSolidFill.h"

namespace qox::OOXML {

struct TextRoom {
  Layout::Sides<Layout::Unit> padding;  // as the text is read
  Layout::Alignment down = Layout::Alignment::begin;
  bool is_centered = false;  // across, where lines don't wrap
  double rotation = 0;       // degrees, clockwise
  int quarters = 0;          // by which the lines are turned, clockwise
  bool is_upright = false;   // whatever the shape does
  bool wraps = true;         // else lines end where the text says so
  bool grows = false;        // the shape is as high as its text
  double font_scale = 1, line_reduction = 0;

  void ApplyTo(Layout::Box& box, Layout::Vec size) const;
};
// Finds out where lines that don't wrap begin. The box must have its text by then.
void PlaceUnwrapped(Layout::Box& box);

TextRoom FindTextRoom(const XML::Node* properties);  // null: the usual one

}  // namespace qox::OOXML
