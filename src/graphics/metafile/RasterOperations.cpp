/*
 * Turns raster operation codes into drawing calls: FillPattern paints rectangles for codes that
 * need no picture, while Transfer picks the mix for those that bring one.
 */
#include "graphics/metafile/RasterOperations.h"

#include "graphics/metafile/DibPicture.h"

namespace qox::Meta {

void FillPattern(RasterOperation operation, Point corner, Point size, DeviceContext& context) {
  if (operation == RasterOperation::black) return context.FillRectangle(corner, size, kBlack);
  if (operation == RasterOperation::white) return context.FillRectangle(corner, size, kWhite);
  // Inverting is painted as a plain brush fill, and only while the context keeps the next drawing;
  // otherwise this code draws nothing.
  const bool is_kept = operation == RasterOperation::invert_by_pattern && context.KeepsNext();
  if (operation == RasterOperation::pattern || is_kept) return context.FillRectangle(corner, size, context.brush);
  if (operation == RasterOperation::darken_by_pattern) context.FillRectangle(corner, size, context.brush, Mix::darken);
}

void Transfer(Picture picture, RasterOperation operation, Point from, Point from_size, const Matrix2D& area,
              DeviceContext& context) {
  if (!picture || operation == RasterOperation::nothing) return;
  const bool is_for_white = operation == RasterOperation::brush_where_white;
  if (is_for_white || operation == RasterOperation::brush_where_black) {
    if (!context.brush.is_seen) return;
    // The stencil already carries the brush's color, so it goes on with Mix::copy.
    picture = MakeStencil(picture, context.brush.color, is_for_white);
  }
  // Where the mask has left black, XOR yields the picture's own value, 0 ^ 0x33 = 0x33, and
  // lighten yields the same.
  const Mix mix = operation == RasterOperation::darken                                            ? Mix::darken
                  : operation == RasterOperation::lighten || operation == RasterOperation::invert ? Mix::lighten
                                                                                                  : Mix::copy;
  context.DrawPicture(std::move(picture), from, from_size, area, mix);
}

}  // namespace qox::Meta
