// Content that stands beside the text. It is a child of a paragraph, and comes on the page where that begins.
#pragma once

#include <vector>

#include "layout/model/LayoutElement.h"
#include "layout/values/Alignment.h"
#include "layout/values/Units.h"

namespace qox::Layout {

// Across or down the page
struct FloatPlace {
  enum class From : uint8_t {
    page,
    margins,  // what lies between them
    column,   // down, it reaches from margin to margin
    paragraph,
    first_margin,  // the left or upper one
    last_margin,
    inner_margin,  // that pages have where they are bound: on the left of those with odd numbers
    outer_margin
  };

  From from = From::column;
  Alignment alignment = Alignment::none;  // none: the offset counts
  Unit offset = 0;
  Unit beyond_end = 0;       // how far it reaches over the end that it is aligned to
  bool is_mirrored = false;  // across, pages with even numbers have it at the other end
};

enum class Wrap : uint8_t { none, around, above_and_below };  // how text avoids it

class FloatingBox final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::floating_box;
  FloatingBox() : ContentNode(kKind) {}

  Unit width = 0;  // 0: as wide as its content wants to be
  FloatPlace across, down{.from = FloatPlace::From::paragraph};
  Wrap wrap = Wrap::around;
  Sides<Unit> distance;         // that text keeps
  bool has_one_side = false;    // text stands only where there is more room for it, left or right
  std::vector<Vec> outline;     // of what text flows around, from the corner of the box; empty: all of it
  bool is_behind_text = false;  // else in front of it
  int32_t level = 0;            // it lies above those with lower ones
  bool is_text = false;         // that has moved: what floats inside lies above it or behind, by its own level
  bool may_overlap = true;      // with others; else it goes below those that stand already
  bool stays_in_cell = false;   // in a table, its place counts from there and not from the page
};

}  // namespace qox::Layout
