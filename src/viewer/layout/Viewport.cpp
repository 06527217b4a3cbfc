/*
 * Turns a window's size, fit and scroll position into a place on a canvas, and points of one space
 * into those of another. A change of the layout works on a copy, sets the scroll position that
 * suits it, and ends in Use, which limits the position and puts the copy in place of the shared
 * layout. The position is in points, and below 0 where the canvas is smaller than the window. The
 * functions that convert points ask For first, which arranges another row when the page isn't on
 * the canvas.
 */
#include "viewer/layout/Viewport.h"

#include <algorithm>

namespace qox::View {

namespace {

// Halves go up on both sides of 0 (2.5 to 3, -2.5 to -2), so that a shift by whole pixels doesn't
// change how a position is rounded.
int64_t Nearest(double pixels) { return static_cast<int64_t>(std::floor(pixels + 0.5)); }

Point Map(const Matrix2D& matrix, Point p) {
  matrix.Mult(&p.x, &p.y);
  return p;
}

// Within the canvas; one that is smaller than the view lies at the side that it is aligned to.
double Limit(double scroll, double canvas, double view, int32_t align) {
  // An alignment of -1, 0 or 1 takes none, half or all of the negative difference: a canvas of 300
  // in a view of 500 gets 0, -100 or -200. The result is the margin before the canvas, with its
  // sign turned.
  if (view > canvas) return (std::clamp(align, -1, 1) + 1) * (canvas - view) / 2;
  return std::clamp(scroll, 0., canvas - view);
}

}  // namespace

Point Viewport::CanvasSize() const noexcept {
  const CanvasLayout& layout = Layout();
  return {static_cast<double>(layout.Width()) / layout.ZoomX(), static_cast<double>(layout.Height()) / layout.ZoomY()};
}

// With e_zoom none of the cases applies and the zoom stays as it is. An empty window has no size
// to fit to.
void Viewport::ApplyFit(CanvasLayout& layout, PageFit fit, uint32_t page) const {
  if (IsEmpty() || m_page == 0) return;
  if (fit == e_fit_page) layout.SetZoom(layout.GetRowZoom(m_width, m_height, page));
  if (fit == e_fit_width) layout.SetZoom(layout.GetWidthZoom(m_width));
  if (fit == e_fit_height) layout.SetZoom(layout.GetHeightZoom(m_height));
}

// The caller has to set m_scroll for the new layout before this: here it is only brought within
// the limits.
void Viewport::Use(CanvasLayout layout) {
  const Arrangement& how = layout.How();
  const double zoom_x = layout.ZoomX(), zoom_y = layout.ZoomY();
  m_scroll.x = Limit(m_scroll.x, static_cast<double>(layout.Width()) / zoom_x, m_width / zoom_x, how.horizontal_align);
  m_scroll.y = Limit(m_scroll.y, static_cast<double>(layout.Height()) / zoom_y, m_height / zoom_y, how.vertical_align);
  // A negative position becomes the origin in pixels: -100 points at a zoom of 2 give 200. Without
  // a margin it is 0.
  layout.SetOrigin(std::llrint(-std::min(m_scroll.x * zoom_x, 0.)), std::llrint(-std::min(m_scroll.y * zoom_y, 0.)));
  // A new object, as copies of this viewport may still share the old one.
  m_layout = std::make_shared<const CanvasLayout>(std::move(layout));
}

void Viewport::SetShape(std::shared_ptr<const DocShape> shape, uint32_t page) {
  m_shape = std::move(shape);
  const bool is_new = m_page == 0;
  m_page = page;
  if (page == 0 || is_new) m_scroll = {0, 0};
  // The reference points into the current layout. That is fine as long as Arrange replaces the
  // layout in its last step, when it has read `how` for the last time.
  Arrange(Layout().How());
}

void Viewport::SetSize(int32_t width, int32_t height) {
  m_width = width;
  m_height = height;
  // The same fit again: it finds the zoom for the new size, and Use the new limits, which are
  // needed for e_zoom as well.
  SetFit(m_fit);
}

void Viewport::SetFit(PageFit fit) {
  m_fit = fit;
  CanvasLayout layout = Layout();
  ApplyFit(layout, fit, m_page);
  Use(std::move(layout));
}

void Viewport::Arrange(const Arrangement& how) {
  // The distance from the corner of the page must be taken while the old layout is still there. It
  // is dropped on the way from a continuous mode to one that isn't, and the page shows from its
  // beginning.
  const PlacedPage* page = Layout().Find(m_page);
  const bool comes_alone = IsContinuous(Layout().How().mode) && !IsContinuous(how.mode);
  Point offset{0, 0};
  if (page && !comes_alone) offset = {m_scroll.x - Layout().GetX(*page), m_scroll.y - Layout().GetY(*page)};

  CanvasLayout layout = Layout();
  // m_page is 0 without a document, but pages count from 1.
  layout.Arrange(Shape(), how, std::max(m_page, 1u));
  ApplyFit(layout, m_fit, m_page);
  m_scroll = offset;
  page = layout.Find(m_page);
  if (page && !comes_alone) m_scroll = {offset.x + layout.GetX(*page), offset.y + layout.GetY(*page)};
  Use(std::move(layout));
}

void Viewport::Rotate(int quarter_turns) {
  const Point before = CanvasSize();
  CanvasLayout layout = Layout();
  Arrangement how = layout.How();
  // Stays within 0 to 3, also for turns to the left: 0 - 1 gives 3.
  how.quarter_turns = (how.quarter_turns + quarter_turns) & 3;
  layout.Arrange(Shape(), how, std::max(m_page, 1u));
  if (!IsContinuous(how.mode)) ApplyFit(layout, m_fit, m_page);
  // In proportion to the canvas: 100 of 600 points become 150 of 900. CanvasSize was read before
  // the layout changed, and a canvas without an extent can't be divided by.
  if (before.x > 0) m_scroll.x *= static_cast<double>(layout.Width()) / layout.ZoomX() / before.x;
  if (before.y > 0) m_scroll.y *= static_cast<double>(layout.Height()) / layout.ZoomY() / before.y;
  Use(std::move(layout));
}

bool Viewport::ZoomAt(double x, double y, double zoom) {
  CanvasLayout layout = Layout();
  if (m_page == 0 || !layout.SetZoom(zoom)) return false;
  // Between pages, the current one serves as the reference. The pointer leads into the old layout,
  // which lives until Use.
  const PlacedPage* page = FindPageAt({x, y});
  if (!page) page = &Place(m_page);
  // The point under the mouse, in points from the corner of its page. In the new layout the same
  // point has to lie x pixels from the window's edge: with the page at 0, no scrolling and x =
  // 100, a zoom from 1 to 2 leads to 100 - 100 / 2 = 50.
  const Point offset{x / Layout().ZoomX() + m_scroll.x - Layout().GetX(*page),
                     y / Layout().ZoomY() + m_scroll.y - Layout().GetY(*page)};
  if (const PlacedPage* after = layout.Find(page->page.number))
    m_scroll = {offset.x + layout.GetX(*after) - x / layout.ZoomX(),
                offset.y + layout.GetY(*after) - y / layout.ZoomY()};
  // Otherwise the next change of size would fit the page again and undo the zoom.
  m_fit = e_zoom;
  Use(std::move(layout));
  return true;
}

bool Viewport::ScrollBy(int64_t dx, int64_t dy) {
  const Point to{m_scroll.x + static_cast<double>(dx) / Layout().ZoomX(),
                 m_scroll.y + static_cast<double>(dy) / Layout().ZoomY()};
  return ScrollTo(to);
}

bool Viewport::ScrollTo(Point canvas) {
  if (m_page == 0 || IsEmpty()) return false;
  const Point size = CanvasSize(), before = m_scroll;
  // Below 0 when the canvas is smaller than the window: then the position that comes from the
  // alignment stays. The comparison of a coordinate with itself leaves out NaN, which clamp would
  // let through.
  const double room_x = size.x - m_width / Layout().ZoomX(), room_y = size.y - m_height / Layout().ZoomY();
  if (room_x >= 0 && canvas.x == canvas.x) m_scroll.x = std::clamp(canvas.x, 0., room_x);
  if (room_y >= 0 && canvas.y == canvas.y) m_scroll.y = std::clamp(canvas.y, 0., room_y);
  // Compared after the limits, so a step beyond the edge counts as no change.
  return m_scroll.x != before.x || m_scroll.y != before.y;
}

void Viewport::FindCurrentPage() {
  if (m_page == 0) return;
  const IntRect visible = VisiblePixels();
  m_page = Layout().GetNearestPage(visible.x + (visible.width + 1) / 2, visible.y + (visible.height + 1) / 2);
}

void Viewport::ShowPage(uint32_t page, Point point, bool in_middle) {
  if (!Shape().IsPage(page) || m_page == 0) return;
  *this = For(page);
  // For returns the viewport as it is when the page is in the current row or the mode is
  // continuous, and then m_page is still the old one.
  m_page = page;
  const PlacedPage& place = Place(page);
  const CanvasLayout& layout = Layout();
  m_scroll = {layout.GetX(place) + std::clamp(point.x, 0., place.page.Width()),
              layout.GetY(place) + std::clamp(point.y, 0., place.page.Height())};
  // Half the window in points: 600 pixels at a zoom of 2 are 150. Where the canvas ends sooner,
  // Use corrects it.
  if (in_middle) m_scroll = {m_scroll.x - m_width / layout.ZoomX() / 2, m_scroll.y - m_height / layout.ZoomY() / 2};
  Use(layout);
}

IntRect Viewport::VisiblePixels() const noexcept { return {Nearest(PixelX()), Nearest(PixelY()), m_width, m_height}; }

const PlacedPage& Viewport::Place(int64_t page) const {
  // One point wide and high, not empty, so that its matrix can be inverted when there is no page.
  static const PlacedPage none{.page = {.box = {0, 0, 1, 1}}, .pixels = {0, 0, 1, 1}};
  const PlacedPage* const place = Layout().Find(Known(page));
  return place ? *place : none;
}

// Continuous modes and the current row need no other layout. Otherwise a copy is arranged around
// the page, with the reference fit if there is one, and keeps this scroll position as far as its
// own canvas allows.
Viewport Viewport::For(int64_t number) const {
  const uint32_t page = Known(number);
  if (page == 0 || IsContinuous(Layout().How().mode) || Layout().GetRow(page) == Layout().GetRow(m_page)) return *this;
  Viewport other = *this;
  CanvasLayout layout = Layout();
  layout.Arrange(Shape(), layout.How(), page);
  ApplyFit(layout, m_reference.value_or(m_fit), page);
  other.m_page = page;
  other.Use(std::move(layout));
  return other;
}

double Viewport::GetFitZoom(PageFit fit, int64_t page) const {
  if (m_page == 0 || !Shape().IsPage(page)) return 1;
  CanvasLayout layout = For(page).Layout();
  ApplyFit(layout, fit, static_cast<uint32_t>(page));
  return layout.Zoom();
}

Point Viewport::ScreenToCanvas(Point screen, int64_t page) const {
  const Viewport view = For(page);
  return {view.m_scroll.x + screen.x / view.Layout().ZoomX(), view.m_scroll.y + screen.y / view.Layout().ZoomY()};
}

Point Viewport::CanvasToScreen(Point canvas, int64_t page) const {
  const Viewport view = For(page);
  return {(canvas.x - view.m_scroll.x) * view.Layout().ZoomX(), (canvas.y - view.m_scroll.y) * view.Layout().ZoomY()};
}

Point Viewport::CanvasToPage(Point canvas, int64_t page) const {
  const Viewport view = For(page);
  const PlacedPage& place = view.Place(page);
  return Map(place.page.Matrix().Inverse(),
             {canvas.x - view.Layout().GetX(place), canvas.y - view.Layout().GetY(place)});
}

Point Viewport::PageToCanvas(Point point, int64_t page) const {
  const Viewport view = For(page);
  const PlacedPage& place = view.Place(page);
  const Point shown = Map(place.page.Matrix(), point);
  return {shown.x + view.Layout().GetX(place), shown.y + view.Layout().GetY(place)};
}

Matrix2D Viewport::GetPageMatrix(int64_t page) const {
  const Viewport view = For(page);
  // From the page to the pixels of the canvas, then less the visible corner. That corner is
  // rounded as for drawing; the exact scroll position would put points up to half a pixel beside
  // the picture.
  Matrix2D matrix = view.Place(page).ToPixels();
  const IntRect visible = view.VisiblePixels();
  matrix.m_h -= static_cast<double>(visible.x);
  matrix.m_v -= static_cast<double>(visible.y);
  return matrix;
}

Point Viewport::ScreenToPage(Point screen, int64_t page) const { return Map(GetPageMatrix(page).Inverse(), screen); }
Point Viewport::PageToScreen(Point point, int64_t page) const { return Map(GetPageMatrix(page), point); }

const PlacedPage* Viewport::FindPageAt(Point screen) const {
  if (m_page == 0 || !std::isfinite(screen.x) || !std::isfinite(screen.y)) return nullptr;
  const IntRect visible = VisiblePixels();
  // Limited before the conversion, as llrint has no defined result for what int64_t can't hold.
  const double x = std::clamp(screen.x, -1e9, 1e9), y = std::clamp(screen.y, -1e9, 1e9);
  return Layout().FindAt(visible.x + std::llrint(x), visible.y + std::llrint(y));
}

}  // namespace qox::View
