// Lines and areas on the pages of a layout.
#pragma once

#include "base/values/Point.h"
#include "layout/drawing/Shape.h"
#include "pdf/content/ElementWriter.h"

namespace qox::PDF {

void DrawShape(const Layout::Shape& shape, Point pen, ElementWriter& writer);

}  // namespace qox::PDF
