// Shapes in space: the camera that looks at them, and what they are made of.
#pragma once

#include "base/values/Matrix2D.h"
#include "io/schema/Node.h"

namespace qox::OOXML {

struct FlowCamera {  // angles in 1/60000 degree
  int32_t latitude = 0, longitude = 0, revolution = 0;

  Matrix2D GetMatrix() const;  // about the middle of the shape
};
FlowCamera ReadCamera(const XML::Node& scene);  // a:scene3d

struct FlowShape3D {
  double opacity = 1;    // of its material
  XML::Emu contour = 0;  // the width of a line around it
  std::optional<uint32_t> contour_color;
};
FlowShape3D ReadShape3D(const XML::Node& shape);  // a:sp3d

}  // namespace qox::OOXML
