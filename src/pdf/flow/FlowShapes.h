// Lines and areas of a layout on a page.
#pragma once

#include "layout/drawing/Shape.h"
#include "pdf/flow/FlowPictures.h"

namespace qox::PDF {

// The shape's places are seen from the pen, which is told in points from the lower left corner of the page. The matrix
// is that of the transforms around the shape.
void DrawShape(const Layout::Shape& shape, Point pen, const Matrix2D& transform, FlowPictures& pictures,
               ElementWriter& writer);

// The operators after which only what lies inside the shape is seen.
std::string FormatClip(const Layout::Shape& shape, Point pen);

}  // namespace qox::PDF
