// How text stands in a shape: what a:bodyPr says.
#pragma once

#include "layout/elements/boxes/Box.h"
#include "ooxml/drawing/paint/FlowSolidFill.h"

namespace qox::OOXML {

// Where the text of a shape on a slide finds what the shape leaves open: in the shapes of layout and master whose place
// it takes, and in what master and presentation say of all text. The nearest comes first.
struct TextBases {
  std::vector<const XML::Node*> styles;  // a:lstStyle and its kin
  std::vector<const XML::Node*> rooms;   // a:bodyPr
};

// Paragraphs that keep their room, though nobody sees them yet
struct UnseenText {
  uint32_t first = 0, last = 0;
};

struct TextRoom {
  Layout::Sides<Layout::Unit> padding;  // as the text is read
  Layout::Alignment down = Layout::Alignment::begin;
  bool is_centered = false;  // across, where lines don't wrap
  double rotation = 0;       // degrees, clockwise
  int quarters = 0;          // by which the lines are turned, clockwise
  bool is_vertical = false;  // its lines run downwards, but letters of East Asia stand
  bool is_upright = false;   // whatever the shape does
  bool wraps = true;         // else lines end where the text says so
  bool grows = false;        // the shape is as high as its text
  double font_scale = 1, line_reduction = 0;

  void ApplyTo(Layout::Box& box, Layout::Vec size) const;
};
// Finds out where lines that don't wrap begin. The box must have its text by then.
void PlaceUnwrapped(Layout::Box& box);

// What no node says is as usual. The first one is that of the shape; it may be null.
TextRoom FindTextRoom(const XML::Node* properties, const TextBases& bases = {});

}  // namespace qox::OOXML
