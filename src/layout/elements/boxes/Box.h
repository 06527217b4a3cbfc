// Content with a frame of its own around it, which stands in a column like a paragraph.
#pragma once

#include <functional>

#include "layout/borders/Border.h"
#include "layout/drawing/Shape.h"
#include "layout/model/LayoutElement.h"
#include "layout/values/Alignment.h"

namespace qox::Layout {

// Content that the height of a box has no room for
enum class Excess : uint8_t {
  makes_higher,
  is_seen,
  is_hidden,
  is_cut,  // on all sides, also where only the width has no room
};

// Boxes that share a text: what one has no room for goes on in the next.
struct TextLink {
  uint64_t text = 0;  // a serial; 0: the box is alone
  uint32_t part = 0;  // the first box, whose content the text is, has number 0
};

class Box final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::box;
  Box() : ContentNode(kKind) {}

  Unit indent = 0;          // from the left end of its room
  Unit width = 0;           // inside its border; 0: all that the room has
  bool fits_lines = false;  // as wide as these want to be, whatever the room is
  Unit height = 0;          // at least
  Excess excess = Excess::makes_higher;
  TextLink link;
  BoxBorder border;
  uint32_t background = 0;  // none, while its alpha value is 0
  // Draws what lies below the content, for the size that the box gets; null: nothing more.
  std::function<std::vector<std::shared_ptr<const Shape>>(Vec size)> draw_shapes;
  Sides<Unit> padding;
  Unit before = 0, after = 0;
  Alignment across = Alignment::begin;  // of the box in its room
  Alignment down = Alignment::begin;    // of the content in the box
  bool keeps_together = false;
  bool is_vertical = false;  // it is turned so that lines run downwards; letters of East Asia stand upright in it
};

}  // namespace qox::Layout
