// FreeType's rasterizer as the judge of ours
#pragma once

#include <ft2build.h>
#include FT_OUTLINE_H

#include <vector>

#include "base/values/Point.h"
#include "graphics/vector/ScanlineRasterizer.h"

namespace qox::inline Geometry {

using Covers = std::vector<uint8_t>;  // of a picture, row after row

// Pixels that no row mentions keep the zero they start with. The shape has to fit into the
// picture: `at` throws for an index beyond the buffer, but an x beyond the width would land in a
// neighbouring row.
inline Covers Draw(ScanlineRasterizer& raster, int width, int height) {
  Covers covers(static_cast<size_t>(width * height));
  Scanline row;
  if (!raster.Rewind()) return covers;
  while (raster.Sweep(row)) {
    for (const CoverSpan& span : row.Spans()) {
      for (int32_t i = 0; i < span.Count(); ++i) {
        // A uniform span has a single cover to read, whatever its count.
        covers.at(static_cast<size_t>(row.Y() * width + span.x + i)) = span.covers[span.IsUniform() ? 0 : i];
      }
    }
  }
  return covers;
}

// Coordinates are multiples of 1/64.
inline Covers DrawWithFreeType(FT_Library library, const std::vector<std::vector<Point>>& polygons, bool is_even_odd,
                               int width, int height) {
  std::vector<FT_Vector> points;
  std::vector<short> ends;
  for (const auto& polygon : polygons) {
    // FreeType's outlines use whole numbers of 1/64 pixel, so such coordinates are converted
    // without loss.
    for (const Point p : polygon) points.push_back({std::lround(p.x * 64), std::lround(p.y * 64)});
    // A contour is given by the index of its last point, not by a count. The type limits all
    // polygons together to 32768 points.
    ends.push_back(static_cast<short>(points.size() - 1));
  }
  // Every point lies on the outline, so the contours consist of straight lines only.
  std::vector<char> tags(points.size(), FT_CURVE_TAG_ON);
  FT_Outline outline{};
  outline.n_contours = static_cast<short>(ends.size());
  outline.n_points = static_cast<short>(points.size());
  // The outline only borrows these arrays, so they must be complete by now and live until the
  // bitmap is drawn.
  outline.points = points.data();
  outline.tags = tags.data();
  outline.contours = ends.data();
  outline.flags = is_even_odd ? FT_OUTLINE_EVEN_ODD_FILL : 0;

  Covers covers(static_cast<size_t>(width * height));
  FT_Bitmap bitmap{};
  bitmap.rows = static_cast<unsigned>(height);
  bitmap.width = static_cast<unsigned>(width);
  bitmap.pitch = -width;  // from the bottom up, as ours
  bitmap.buffer = covers.data();
  bitmap.num_grays = 256;
  bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
  FT_Outline_Get_Bitmap(library, &outline, &bitmap);
  return covers;
}

}  // namespace qox::inline Geometry
