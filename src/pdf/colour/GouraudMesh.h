// Triangles with colours at their corners, in the space of their shading
#pragma once

#include <cstdint>
#include <vector>

#include "base/values/Point.h"

namespace qox::PDF::Shd {

struct GouraudMesh {
  struct Triangle {
    uint32_t corners[3];
  };

  std::vector<Point> points;
  // The numbers of each point, one point behind the other: its colour, in the base space of an Indexed one; or what the
  // functions of the shading make colours of, see ShadingImpl::GetColor.
  int numbers = 0;
  bool has_functions = false;
  std::vector<double> colors;

  std::vector<Triangle> triangles;  // in the order in which they are painted
};

}  // namespace qox::PDF::Shd
