/*
 * Places a document's pages in rows of one or two cells, first in points and then in whole pixels.
 * Arrange sizes the grid, fills the cells with page records and aligns them in points;
 * ComputePixels then derives the rectangles from zoom, spaces and origin. SetZoom and SetOrigin
 * repeat just that last step, because the points don't depend on them. Lookups by position search
 * the pixel ends of the rows and then test the cells nearby. The PlacedPage pointers they return
 * point into m_cells, so the next Arrange invalidates them.
 */
#include "viewer/layout/CanvasLayout.h"

#include <algorithm>

namespace qox::View {

namespace {

// Halves go up, also below zero: 2.5 gives 3 and -2.5 gives -2.
int64_t Nearest(double pixels) { return static_cast<int64_t>(std::floor(pixels + 0.5)); }

// A page that ends with a whole pixel must not lose it because of the last bits of its zoom.
int64_t WholePixels(double length) { return static_cast<int64_t>(std::floor(length + 1e-6)); }

bool Overlap(const IntRect& a, const IntRect& b) {
  // Rectangles that merely touch don't overlap: one that ends at x = 100 has 99 as its last
  // column.
  return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

}  // namespace

Matrix2D PlacedPage::ToPixels() const noexcept {
  const double x_scale = static_cast<double>(pixels.width) / page.Width();
  // The scale comes from the whole pixels and not from the zoom, so that the page fills its
  // rectangle exactly: 612.4 points on 612 pixels give 612 / 612.4.
  const double y_scale = static_cast<double>(pixels.height) / page.Height();
  return Matrix2D(x_scale, 0, 0, y_scale, static_cast<double>(pixels.x), static_cast<double>(pixels.y)) * page.Matrix();
}

bool PlacedPage::IsDrawable() const noexcept {
  constexpr int64_t kLargest = INT32_MAX / 8;  // more than any zoom gives
  return page.kind == PageRecord::e_page && std::max(pixels.width, pixels.height) <= kLargest;
}

Matrix2D PlacedPage::ToImage() const noexcept {
  PlacedPage alone = *this;
  alone.pixels.x = alone.pixels.y = 0;
  return alone.ToPixels();
}

PixelBox PlacedPage::PartIn(const IntRect& area) const noexcept {
  // The size must be at least 1, or the bounds of the clamp would be reversed; GetPagesIn returns
  // no page without pixels. Both ends of the result are inclusive: for a page at x = 100 with
  // width 200, an area from 50 with width 100 gives 0 to 49.
  const auto within = [](int64_t position, int64_t size) {
    return static_cast<int32_t>(std::clamp<int64_t>(position, 0, size - 1));
  };
  return {within(area.x - pixels.x, pixels.width), within(area.y - pixels.y, pixels.height),
          within(area.x + area.width - 1 - pixels.x, pixels.width),
          within(area.y + area.height - 1 - pixels.y, pixels.height)};
}

int64_t CanvasLayout::GetNumber(size_t cell) const noexcept {
  // With a cover, cell 0 of the first row gets number 0, which is no page, and page 1 falls into
  // cell 1. Without one, row 1 of a facing layout starts at 1 * 2 + 0 + 1 = 3.
  return int64_t{m_first_row} * m_num_columns + static_cast<int64_t>(cell) + 1 - HasCover(m_how.mode);
}

uint32_t CanvasLayout::GetColumn(size_t cell) const noexcept {
  const auto place = static_cast<uint32_t>(cell % m_num_columns);
  // Cells stay in page order whatever the reading direction; only the column they are drawn in is
  // mirrored.
  return m_how.right_to_left ? m_num_columns - 1 - place : place;
}

uint32_t CanvasLayout::GetRow(uint32_t page) const noexcept {
  // With a cover, page 1 is in row (0 + 1) / 2 = 0, and pages 2 and 3 are both in row 1. Page 0
  // counts as page 1, so that the subtraction can't wrap.
  return (std::max(page, 1u) - 1 + HasCover(m_how.mode)) / m_num_columns;
}

void CanvasLayout::Arrange(const DocShape& shape, const Arrangement& how, uint32_t page) {
  m_how = how;
  m_num_columns = IsFacing(how.mode) ? 2 : 1;
  m_num_pages = shape.NumPages();
  m_longest = shape.LongestSide();
  m_longest_short = shape.LongestShortSide();
  const auto num_records = static_cast<uint32_t>(shape.Records().size());
  // GetRow reads m_how and m_num_columns, so both must be set before this. The records include
  // expected pages, which get rows as well.
  const uint32_t last_row = GetRow(num_records);
  m_first_row = IsContinuous(how.mode) ? 0 : std::min(GetRow(page), last_row);
  m_rows.assign(IsContinuous(how.mode) ? last_row + 1 : 1, {});
  m_cells.assign(m_rows.size() * m_num_columns, {});
  FillCells(shape.Records());
  if (!IsContinuous(how.mode) && m_num_columns == 2) FillBlankPartner();
  AlignCells();
  ComputePixels();
}

void CanvasLayout::FillCells(const std::vector<PageRecord>& pages) {
  for (size_t i = 0; i < m_cells.size(); ++i) {
    const int64_t number = GetNumber(i);
    // Cells before page 1 or after the last record keep their default record.
    if (number < 1 || std::cmp_greater(number, pages.size())) continue;
    m_cells[i].page = pages[static_cast<size_t>(number) - 1].Turned(m_how.quarter_turns);
    m_cells[i].page.number = static_cast<uint32_t>(number);
  }
}

// A page that stands alone keeps its side of the window.
void CanvasLayout::FillBlankPartner() {
  for (int i = 0; i < 2; ++i) {
    if (m_cells[i].page.kind != PageRecord::e_blank) continue;
    // The blank cell takes the size of its partner, so both columns become equally wide and the
    // page doesn't move to the middle. The number is copied too, which is why lookups must test
    // the kind and not just the number.
    m_cells[i] = m_cells[1 - i];
    m_cells[i].page.kind = PageRecord::e_blank;
  }
}

void CanvasLayout::AlignCells() {
  m_column_widths[0] = m_column_widths[1] = 0;
  double top = 0;
  for (size_t i = 0; i < m_cells.size(); ++i) {
    Row& row = m_rows[i / m_num_columns];
    double& column = m_column_widths[GetColumn(i)];
    column = std::max(column, m_cells[i].page.Width());
    row.top = top;
    row.height = std::max(row.height, m_cells[i].page.Height());
    // The height of a row is final only after its last cell, so the next row can't start earlier.
    if ((i + 1) % m_num_columns == 0) top += row.height;
  }
  m_points_wide = m_column_widths[0] + m_column_widths[1];
  m_points_high = top;

  const auto align = [](int32_t side, double room) { return side < 0 ? 0 : side == 0 ? room / 2 : room; };
  for (size_t i = 0; i < m_cells.size(); ++i) {
    PlacedPage& cell = m_cells[i];
    const Row& row = m_rows[i / m_num_columns];
    const double room = m_column_widths[GetColumn(i)] - cell.page.Width();
    cell.y = row.top;
    if (m_num_columns == 1) {
      // Whole points here: a room of 101.5 becomes 101, its half 50.5, and x is 50. Vertical
      // alignment has no effect, since a row with one page is exactly as high as that page.
      cell.x = std::trunc(align(m_how.horizontal_align, std::trunc(room)));
    } else {  // both touch the line between them
      // The left page moves right by its whole room and the right one starts where the left column
      // ends, so horizontal_align isn't used with two columns.
      cell.x = GetColumn(i) == 0 ? room : m_column_widths[0];
      if (cell.page.kind != PageRecord::e_blank) cell.y += align(m_how.vertical_align, row.height - cell.page.Height());
    }
  }
}

void CanvasLayout::ComputePixels() {
  for (size_t i = 0; i < m_cells.size(); ++i) {
    PlacedPage& cell = m_cells[i];
    const size_t row = i / m_num_columns;
    cell.space_x = int64_t{GetColumn(i)} * m_how.column_space + m_how.horizontal_pad;
    cell.space_y = static_cast<int64_t>(row) * m_how.row_space + m_how.vertical_pad;
    // Each position is rounded from its distance to the top or left in points, not summed up from
    // rounded sizes, so rounding errors don't grow along a long document.
    cell.pixels = {Nearest(m_zoom_x * cell.x) + cell.space_x + m_origin_x,
                   Nearest(m_zoom_y * cell.y) + cell.space_y + m_origin_y, WholePixels(m_zoom_x * cell.page.Width()),
                   WholePixels(m_zoom_y * cell.page.Height())};
    const int64_t end = cell.pixels.y + cell.pixels.height;
    const bool is_first = i % m_num_columns == 0;
    // The first cell of a row replaces the values of an earlier call; the second one widens them.
    // FindRowUntil and GetPagesIn rely on this span.
    m_rows[row].first = is_first ? cell.pixels.y : std::min(m_rows[row].first, cell.pixels.y);
    m_rows[row].end = is_first ? end : std::max(m_rows[row].end, end);
  }
  // Before the first Arrange there are no rows and this is -1, hence the maximum below.
  const auto num_gaps = static_cast<int64_t>(m_rows.size()) - 1;
  m_width = Nearest(m_zoom_x * m_points_wide) + int64_t{m_num_columns - 1} * m_how.column_space +
            int64_t{2} * m_how.horizontal_pad;
  m_height = Nearest(m_zoom_y * m_points_high) + std::max<int64_t>(num_gaps, 0) * m_how.row_space +
             int64_t{2} * m_how.vertical_pad;
}

double CanvasLayout::ClampZoom(double zoom) const noexcept {
  // Positions on the largest page must fit into 32 bits, with some to spare; the smaller sides keep a few pixels.
  constexpr double kLongestPage = 62208;
  // At this zoom the longest side has INT32_MAX / 8 pixels, the limit that IsDrawable tests. For
  // 792 points that is a zoom of about 338934.
  const double most = INT32_MAX / (8 * (m_longest > 0 ? m_longest : kLongestPage));
  const double least = m_longest_short > 0 ? 4 / m_longest_short : 1. / 18;
  // Written so that a NaN also ends up at the least zoom, because its comparison is false.
  return zoom > least ? std::max(std::min(zoom, most), least) : least;
}

bool CanvasLayout::SetZoom(double zoom) {
  if (zoom == Zoom()) return false;
  const double wanted = ClampZoom(zoom);
  if (m_points_wide <= 0 || m_points_high <= 0) {
    const bool changes = m_zoom_x != wanted || m_zoom_y != wanted;
    m_zoom_x = m_zoom_y = wanted;
    return changes;
  }
  // The zoom is bent until the total is whole pixels: 595.3 points at 1.5 are 892.95, so 893
  // pixels, and m_zoom_x becomes 893 / 595.3, about 1.50008. The two axes can therefore differ
  // slightly.
  const int64_t width = Nearest(m_points_wide * wanted), height = Nearest(m_points_high * wanted);
  if (width == Nearest(m_points_wide * m_zoom_x) && height == Nearest(m_points_high * m_zoom_y)) return false;
  m_zoom_x = static_cast<double>(width) / m_points_wide;
  m_zoom_y = static_cast<double>(height) / m_points_high;
  ComputePixels();
  return true;
}

double CanvasLayout::GetRowZoom(double view_width, double view_height, uint32_t page) const noexcept {
  const double by_width = GetWidthZoom(view_width);
  // Rows count from m_first_row here; a page before it gets row 0 instead of a wrapped number. A
  // page after the last row is fitted by width alone.
  const size_t row = GetRow(page) - std::min(GetRow(page), m_first_row);
  if (row >= m_rows.size() || !(m_rows[row].height > 0)) return by_width;
  return std::min(by_width, std::max(view_height - 2. * m_how.vertical_pad, 1.) / m_rows[row].height);
}

double CanvasLayout::GetWidthZoom(double view_width) const noexcept {
  // Spaces and pads don't grow with the zoom, so they are taken off first: two columns of 612
  // points with a space of 3 fit a view of 1227 pixels at (1227 - 3) / 1224 = 1.
  const double fixed = (m_num_columns - 1.) * m_how.column_space + 2. * m_how.horizontal_pad;
  return m_points_wide > 0 ? std::max(view_width - fixed, 1.) / m_points_wide : m_zoom_x;
}

double CanvasLayout::GetHeightZoom(double view_height) const noexcept {
  double highest = 0;
  for (const Row& row : m_rows) highest = std::max(highest, row.height);
  return highest > 0 ? std::max(view_height - 2. * m_how.vertical_pad, 1.) / highest : m_zoom_y;
}

void CanvasLayout::SetOrigin(int64_t x, int64_t y) {
  if (x == m_origin_x && y == m_origin_y) return;
  m_origin_x = x;
  m_origin_y = y;
  ComputePixels();
}

const PlacedPage* CanvasLayout::Find(uint32_t page) const noexcept {
  // If the canvas shows pages 3 and 4, GetNumber(0) is 3 and page 4 is in cell 1. Page 0 needs its
  // own test, since with a cover it would match cell 0.
  const int64_t cell = int64_t{page} - GetNumber(0);
  if (page == 0 || cell < 0 || std::cmp_greater_equal(cell, m_cells.size())) return nullptr;
  const PlacedPage& found = m_cells[static_cast<size_t>(cell)];
  return found.page.kind == PageRecord::e_blank ? nullptr : &found;
}

size_t CanvasLayout::FindRowUntil(int64_t y) const noexcept {
  return static_cast<size_t>(std::ranges::lower_bound(m_rows, y, {}, &Row::end) - m_rows.begin());
}

const PlacedPage* CanvasLayout::FindAt(int64_t x, int64_t y) const noexcept {
  const size_t first = FindRowUntil(y) * m_num_columns;
  // Two rows, because edges count as inside: with no space between rows, a point on the border
  // belongs to both, and the earlier cell wins.
  for (size_t i = first; i < std::min(m_cells.size(), first + size_t{2} * m_num_columns); ++i) {
    const PlacedPage& cell = m_cells[i];
    const IntRect& r = cell.pixels;
    const bool is_in = x >= r.x && x <= r.x + r.width && y >= r.y && y <= r.y + r.height;
    if (is_in && cell.page.kind != PageRecord::e_blank && cell.page.number) return &cell;
  }
  return nullptr;
}

uint32_t CanvasLayout::GetNearestPage(int64_t x, int64_t y) const noexcept {
  uint32_t nearest = 0;
  if (const PlacedPage* page = FindAt(x, y)) {
    nearest = page->page.number;
  } else {
    // The rows before and after are compared as well, by the distance to the centres of their
    // pages. Below the last row, `row` equals the number of rows and the search starts at the last
    // one.
    const size_t row = FindRowUntil(y), first = row - std::min<size_t>(row, 1);
    double least = HUGE_VAL;
    for (size_t i = first * m_num_columns; i < std::min(m_cells.size(), (row + 2) * m_num_columns); ++i) {
      const PlacedPage& cell = m_cells[i];
      if (cell.page.kind == PageRecord::e_blank) continue;
      const double distance = std::hypot(static_cast<double>(cell.pixels.x + cell.pixels.width / 2 - x),
                                         static_cast<double>(cell.pixels.y + cell.pixels.height / 2 - y));
      if (distance >= least) continue;
      least = distance;
      nearest = cell.page.number;
    }
  }
  // Expected pages have cells but aren't counted in m_num_pages: with 10 known pages and 2
  // expected, a point near page 12 gives 10.
  return std::clamp(nearest, 1u, std::max(m_num_pages, 1u));
}

std::vector<const PlacedPage*> CanvasLayout::GetPagesIn(const IntRect& area) const {
  std::vector<const PlacedPage*> found;
  for (size_t row = FindRowUntil(area.y); row < m_rows.size() && m_rows[row].first < area.y + area.height; ++row) {
    for (size_t i = row * m_num_columns; i < (row + 1) * m_num_columns; ++i) {
      const PlacedPage& cell = m_cells[i];
      // Overlap is true for an empty rectangle inside the area, so pages without pixels must be
      // excluded here.
      const bool has_pixels = cell.pixels.width > 0 && cell.pixels.height > 0;
      if (cell.page.kind != PageRecord::e_blank && cell.page.number && has_pixels && Overlap(cell.pixels, area))
        found.push_back(&cell);
    }
  }
  return found;
}

}  // namespace qox::View
