// Outlines in the markup of fixed pages, as elements or in short:
//
//   F1 M 0,0 L 10,0 10,10 Z     F: the rule to fill by; small letters count from the last point
#pragma once

#include "convert/xps/package/XpsResources.h"
#include "graphics/vector/PathStorage.h"

namespace qox::XPS {

struct XpsGeometry {
  PathStorage all;  // lines and cubic curves
  bool is_winding = false;
  // What is filled and stroked, when that isn't all of it
  struct Parts {
    PathStorage fill, stroke;
  };
  std::optional<Parts> parts{};

  const PathStorage& GetFill() const noexcept { return parts ? parts->fill : all; }
  const PathStorage& GetStroke() const noexcept { return parts ? parts->stroke : all; }
};

XpsGeometry ReadGeometry(const XpsProperty& property);  // with the geometry's own transform

Rect GetBounds(const PathStorage& path, const Matrix2D& matrix);  // of all points; only for a path that isn't empty

}  // namespace qox::XPS
