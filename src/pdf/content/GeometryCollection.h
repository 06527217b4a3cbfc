// The corners and lines that a page visibly draws, so that a pointer can snap to them.
#pragma once

#include "base/core/RefCounted.h"
#include "pdf/content/SegmentTree.h"
#include "pdf/doc/Page.h"

namespace qox::PDF {

class GeometryCollection final : public RefCountedObject {
public:
  enum Kind : uint32_t {
    e_on_line = 1,
    e_midpoint = 2,  // of a line that isn't very short
    e_crossing = 4,
    e_corner = 8,  // where a line or a curve begins or ends
    e_default = e_midpoint | e_crossing | e_corner
  };

  // An error for a page with more corners and lines than the limit.
  explicit GeometryCollection(const Page& page, uint32_t shape_limit = UINT32_MAX);
  const char* GetTypeName() const noexcept override { return "GeometryCollection"; }

  // The nearest place of these kinds, however far it is; 0 means the default ones. The point itself on a page without
  // any. Points are on the page, as its content has them, or pixels of the page as it is drawn.
  Point SnapToNearest(Point point, uint32_t kinds) const;
  Point SnapToNearestPixel(Point pixel, double dpi, uint32_t kinds) const;

private:
  Point Snap(Point point, uint32_t kinds) const;

  // All in hundredths of points of the page as it is seen, from its upper left corner
  SegmentTree m_corners, m_midpoints, m_crossings, m_sides;
  Matrix2D m_page_matrix;  // from the page to there, but in whole points
};

}  // namespace qox::PDF
