// An element alone as pixels, for formats that can't express what it is drawn with.
#pragma once

#include <string>

#include "convert/pages/PageWalk.h"
#include "render/page/RenderPage.h"

namespace qox::PDF {

struct ElementPicture {
  std::string png;  // with opacity; empty when nothing shows
  uint32_t width = 0, height = 0;
  Rect area;  // that it fills, in the space of `to_upright`
};

// The element that the walk's writer is being told of, without the clips around it. `to_upright` leads from the page to
// a space whose y grows downwards, and `box` is what may show, there. The scale is in pixels for a unit of that space.
ElementPicture DrawElement(PageWalk& walk, RenderPage& renderer, const Matrix2D& to_upright, const Rect& box,
                           double scale);

// The same of the soft mask that the element is drawn with: black, as opaque as the mask lets through.
ElementPicture DrawMask(PageWalk& walk, RenderPage& renderer, const Matrix2D& to_upright, const Rect& box,
                        double scale);

// Rows of RGBA as a PNG file, in which a pixel is 1/96 inch: a unit of fixed pages and of SVG.
std::string MakePixelFile(Filters::Filter& rows, uint32_t width, uint32_t height);

}  // namespace qox::PDF
