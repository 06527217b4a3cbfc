// What a box draws below its content, as data. The box is asked for its drawing at three sizes; for all others, the
// points move evenly between these. That is exact for rectangles and most others.
#pragma once

#include "layout/elements/boxes/Box.h"

namespace qox::Layout {

struct GrowingShapes {
  struct Part {
    std::shared_ptr<const Shape> shape;
    std::vector<Vec> across, down;  // where its points move while the box gets wider or higher by kStep
  };
  static constexpr Unit kStep = 4000;

  Vec size;  // of the box, for which these are the shapes
  std::vector<Part> parts;
};

GrowingShapes RecordShapes(const Box& box);
std::vector<std::shared_ptr<const Shape>> DrawShapes(const GrowingShapes& recorded, Vec size);

}  // namespace qox::Layout
