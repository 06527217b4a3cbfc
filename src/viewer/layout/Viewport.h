// What a window shows of a canvas: size, scroll position and zoom, and the way from one space to another.
//
//   screen   pixels from the upper left corner of the window
//   canvas   points from the upper left corner of the canvas: scroll position + screen / zoom
//   page     the page's own space, as in its content
//
// Copies are cheap, as they share their layout: threads work on one while the viewer goes on.
#pragma once

#include <memory>
#include <optional>

#include "base/values/Point.h"
#include "viewer/layout/CanvasLayout.h"

namespace qox::View {

enum PageFit : uint32_t { e_fit_page, e_fit_width, e_fit_height, e_zoom };

class Viewport {
public:
  const CanvasLayout& Layout() const noexcept { return *m_layout; }
  const DocShape& Shape() const noexcept { return *m_shape; }
  int32_t Width() const noexcept { return m_width; }
  int32_t Height() const noexcept { return m_height; }
  bool IsEmpty() const noexcept { return m_width <= 0 || m_height <= 0; }
  uint32_t CurrentPage() const noexcept { return m_page; }  // 0 without a document
  PageFit Fit() const noexcept { return m_fit; }

  // Changes. Each leaves the scroll position within the canvas.
  void SetShape(std::shared_ptr<const DocShape> shape, uint32_t page);  // other pages; 0: there is no document
  void SetSize(int32_t width, int32_t height);                          // the scroll position keeps its share
  void SetFit(PageFit fit);
  void SetReferenceFit(std::optional<PageFit> fit) noexcept { m_reference = fit; }  // of pages that come up alone
  std::optional<PageFit> ReferenceFit() const noexcept { return m_reference; }
  void SetDeviceScale(double scale) noexcept { m_device_scale = scale; }  // pixels for a point of what doesn't zoom
  double DeviceScale() const noexcept { return m_device_scale; }
  void Arrange(const Arrangement& how);          // the current page stays in its place
  void Rotate(int quarter_turns);                // clockwise; the scroll position keeps its share of the canvas
  bool ZoomAt(double x, double y, double zoom);  // what the screen shows there stays; false: nothing changes
  bool ScrollBy(int64_t dx, int64_t dy);         // pixels
  bool ScrollTo(Point canvas);
  // The page becomes the current one. `point` lies on it, in points from its upper left corner as it is shown, and
  // comes into the corner or the middle of the window, as far as the canvas goes.
  void ShowPage(uint32_t page, Point point = {0, 0}, bool in_middle = false);
  void FindCurrentPage();  // in the middle of the window

  // Of the scroll position, in pixels of the canvas. Never below 0: a smaller canvas lies within the window.
  double PixelX() const noexcept { return std::max(m_scroll.x * Layout().ZoomX(), 0.); }
  double PixelY() const noexcept { return std::max(m_scroll.y * Layout().ZoomY(), 0.); }
  IntRect VisiblePixels() const noexcept;  // of the canvas, as they are drawn
  Point Scroll() const noexcept { return m_scroll; }

  // A page beyond the document is the current one. One that isn't on the canvas lies where it would if it was shown.
  Point ScreenToCanvas(Point screen, int64_t page = 0) const;
  Point CanvasToScreen(Point canvas, int64_t page = 0) const;
  Point CanvasToPage(Point canvas, int64_t page = 0) const;
  Point PageToCanvas(Point point, int64_t page = 0) const;
  Point ScreenToPage(Point screen, int64_t page = 0) const;
  Point PageToScreen(Point point, int64_t page = 0) const;
  Matrix2D GetPageMatrix(int64_t page) const;  // from the page to the screen
  const PlacedPage* FindPageAt(Point screen) const;
  Viewport For(int64_t page) const;                    // as it would be with this page
  double GetFitZoom(PageFit fit, int64_t page) const;  // that it would have then

private:
  uint32_t Known(int64_t page) const noexcept { return Shape().IsPage(page) ? static_cast<uint32_t>(page) : m_page; }
  const PlacedPage& Place(int64_t page) const;
  Point CanvasSize() const noexcept;
  void ApplyFit(CanvasLayout& layout, PageFit fit, uint32_t page) const;
  void Use(CanvasLayout layout);  // the scroll position comes within its canvas

  std::shared_ptr<const DocShape> m_shape = std::make_shared<const DocShape>();
  std::shared_ptr<const CanvasLayout> m_layout = std::make_shared<const CanvasLayout>();
  Point m_scroll{0, 0};
  int32_t m_width = 0, m_height = 0;
  uint32_t m_page = 0;
  PageFit m_fit = e_fit_width;
  std::optional<PageFit> m_reference;
  double m_device_scale = 4. / 3;
};

}  // namespace qox::View
