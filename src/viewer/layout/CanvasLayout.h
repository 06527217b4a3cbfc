// Where the pages lie on the canvas that a viewer scrolls: in rows of one page or two, in whole pixels.
//
//   CanvasLayout layout;
//   layout.Arrange(shape, {.mode = e_facing_continuous}, page);
//   layout.SetZoom(1.5);
//   for (const PlacedPage* page : layout.GetPagesIn(visible)) ...
//
// A viewer changes a copy and then shares it with its threads; nobody changes a shared one.
#pragma once

#include <vector>

#include "graphics/vector/PixelBox.h"
#include "viewer/layout/DocShape.h"

namespace qox::View {

enum PagePresentation : uint32_t {
  e_single = 1,
  e_single_continuous,
  e_facing,  // pages 1 and 2 beside each other, 3 and 4, ...
  e_facing_continuous,
  e_facing_cover,  // page 1 alone, then 2 and 3, ...
  e_facing_continuous_cover,
};
// All pages lie on one canvas; else it has only one row, with the current page.
constexpr bool IsContinuous(uint32_t mode) noexcept {
  return mode == e_single_continuous || mode == e_facing_continuous || mode == e_facing_continuous_cover;
}
constexpr bool IsFacing(uint32_t mode) noexcept { return mode >= e_facing && mode <= e_facing_continuous_cover; }
constexpr bool HasCover(uint32_t mode) noexcept { return mode == e_facing_cover || mode == e_facing_continuous_cover; }

struct Arrangement {
  uint32_t mode = e_single;
  int quarter_turns = 0;  // of all pages, clockwise
  bool right_to_left = false;
  // Below 0: left or top; 0: in the middle; above: right or bottom
  int32_t horizontal_align = 0, vertical_align = 0;
  // In pixels: between columns and rows, and around all
  int32_t column_space = 3, row_space = 3, horizontal_pad = 0, vertical_pad = 0;
  friend bool operator==(const Arrangement&, const Arrangement&) = default;
};

struct PlacedPage {
  PageRecord page;                   // as it is turned here
  double x = 0, y = 0;               // in points, without the spaces between pages
  int64_t space_x = 0, space_y = 0;  // and these spaces, in pixels
  IntRect pixels{};                  // on the canvas

  bool IsDrawable() const noexcept;                     // it is there, and no larger than a picture can be
  Matrix2D ToPixels() const noexcept;                   // from the page's own space to the canvas
  Matrix2D ToImage() const noexcept;                    // to pixels of the page alone, wherever it lies on the canvas
  PixelBox PartIn(const IntRect& area) const noexcept;  // those that lie in an area of the canvas, which meets it
};

class CanvasLayout {
public:
  // The zoom stays. `page` chooses the row when the mode isn't continuous.
  void Arrange(const DocShape& shape, const Arrangement& how, uint32_t page);
  const Arrangement& How() const noexcept { return m_how; }

  // Pixels for a point. They may differ a little, so that all pages together are whole pixels wide and high.
  double ZoomX() const noexcept { return m_zoom_x; }
  double ZoomY() const noexcept { return m_zoom_y; }
  double Zoom() const noexcept { return (m_zoom_x + m_zoom_y) / 2; }
  double ClampZoom(double zoom) const noexcept;
  bool SetZoom(double zoom);  // false: no pixel changes

  // The zoom at which the row of a page, the widest row or the highest page fits into a view of this size
  double GetRowZoom(double view_width, double view_height, uint32_t page) const noexcept;
  double GetWidthZoom(double view_width) const noexcept;
  double GetHeightZoom(double view_height) const noexcept;

  // The canvas in pixels, with the space around the pages
  int64_t Width() const noexcept { return m_width; }
  int64_t Height() const noexcept { return m_height; }
  // Where its corner lies: right of or below that of a view that is larger.
  void SetOrigin(int64_t x, int64_t y);
  int64_t OriginX() const noexcept { return m_origin_x; }
  int64_t OriginY() const noexcept { return m_origin_y; }

  uint32_t NumColumns() const noexcept { return m_num_columns; }
  uint32_t GetRow(uint32_t page) const noexcept;                  // on a canvas with all pages
  const PlacedPage* Find(uint32_t page) const noexcept;           // null when it isn't on this canvas
  const PlacedPage* FindAt(int64_t x, int64_t y) const noexcept;  // null between the pages
  uint32_t GetNearestPage(int64_t x, int64_t y) const noexcept;   // 1 without any
  std::vector<const PlacedPage*> GetPagesIn(const IntRect& area) const;
  // On the canvas, in points with the spaces
  double GetX(const PlacedPage& page) const noexcept { return page.x + static_cast<double>(page.space_x) / m_zoom_x; }
  double GetY(const PlacedPage& page) const noexcept { return page.y + static_cast<double>(page.space_y) / m_zoom_y; }

private:
  // Of a row: which pages it has, and which of them lies left
  int64_t GetNumber(size_t cell) const noexcept;
  uint32_t GetColumn(size_t cell) const noexcept;
  void FillCells(const std::vector<PageRecord>& pages);
  void FillBlankPartner();
  void AlignCells();
  void ComputePixels();
  size_t FindRowUntil(int64_t y) const noexcept;  // the first one that doesn't end above it

  struct Row {
    double top = 0, height = 0;  // in points
    int64_t first = 0, end = 0;  // of its pixels
  };

  Arrangement m_how;
  double m_zoom_x = 1, m_zoom_y = 1;
  std::vector<PlacedPage> m_cells;  // row by row, in the order of the pages
  std::vector<Row> m_rows;
  uint32_t m_num_columns = 1;
  uint32_t m_first_row = 0;  // of all that the document would have
  uint32_t m_num_pages = 0;
  double m_column_widths[2] = {0, 0};
  double m_points_wide = 0, m_points_high = 0;  // all pages together
  double m_longest = 0, m_longest_short = 0;    // of the document's pages
  int64_t m_width = 0, m_height = 0, m_origin_x = 0, m_origin_y = 0;
};

}  // namespace qox::View
