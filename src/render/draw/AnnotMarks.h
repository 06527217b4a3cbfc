// What viewers draw around and over annotations: borders, and highlights of form fields.
#pragma once

#include "base/values/ColorPt.h"
#include "pdf/annot/Annot.h"
#include "render/page/RenderPage.h"

namespace qox::PDF {

// Where marks are drawn. Their rectangles and the clip are in the space of the page.
struct MarkCanvas {
  const PixelTarget& target;
  const Matrix2D& device;
  Rect clip;
  RenderPage& page;  // whose options and hints count
};

void DrawBorder(const MarkCanvas& canvas, const Rect& rect, const ColorPt& rgb, const BorderStyle& style,
                bool is_round = false);
void DrawHighlight(const MarkCanvas& canvas, const Rect& rect, const ColorPt& rgb);
// The small triangle of a list that can be opened; on large screens it grows less than the page.
void DrawListMarker(const MarkCanvas& canvas, const Rect& rect, double pixels_per_point);

}  // namespace qox::PDF
