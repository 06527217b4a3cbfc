// The outline of a shape at its size. Places are points, seen from its upper left corner.
#pragma once

#include <span>

#include "layout/drawing/Shape.h"
#include "ooxml/shapes/Geometry.h"

namespace qox::OOXML {

struct Outline {
  using Step = Layout::Shape::Step;
  struct Figure {  // what is painted at once
    std::vector<Step> steps;
    std::vector<Point> points;
    bool is_filled, is_stroked;
    bool is_even_odd = false;  // see Geometry
  };

  std::vector<Figure> figures;  // from the lowest one
  Point text_begin, text_end;   // corners of the room for text
};

// Adjustments that aren't given are those of the geometry.
Outline Evaluate(const Geometry& geometry, Point size, std::span<const double> adjustments = {});

enum class Arrow : uint8_t { none, open, triangle, stealth, diamond, oval };

// Makes the shapes that draw the outline with the colours and the line of `look`, which has no path of its own. Arrows
// stand at the ends of lines that aren't closed.
std::vector<std::shared_ptr<const Layout::Shape>> Draw(const Outline& outline, const Layout::Shape& look,
                                                       Arrow begin = Arrow::none, Arrow end = Arrow::none);

}  // namespace qox::OOXML
