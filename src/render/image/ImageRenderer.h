// Draws the images of a page: pictures with their masks, and stencils through which the fill colour is painted.
//
//   ImageRenderer images(page);            // the page says where to draw and what the clip is
//   images.RenderImage(device, element);   // the element's matrix leads to the space that `device` starts from
//
// A damaged image costs itself: the page hears of it through ReportError, and goes on with its next element.
#pragma once

#include <atomic>

#include "base/values/Matrix2D.h"
#include "graphics/vector/Quad.h"

namespace qox::inline Geometry {
class ScanlineStorage;
}

namespace qox::PDF {

class CachedImage;
class Element;
class ImageSink;
class PixFmt;

// What an image needs from the page that it is drawn on. The blend mode and the soft mask of the graphics state have
// been set in the pixels before.
class ImagePage {
public:
  virtual PixFmt& Pixels() = 0;
  virtual Rect ClipRect() const = 0;                 // in pixels; nothing is drawn outside
  virtual const ScanlineStorage* GetClipMask() = 0;  // null when the clip is only the rectangle
  virtual void HintQuad(Quad& quad) = 0;             // moves the corners as it moves those of paths
  // Fills the quad with the pattern of the element's fill colour, through the soft mask that is set in the pixels.
  virtual void FillPattern(Element& element, const Quad& quad) = 0;
  virtual const std::atomic<bool>* GetCancelFlag() const = 0;  // null: it is drawn in any case
  virtual void ReportError(const char* message) = 0;

  bool IsCancelled() const {
    const std::atomic<bool>* const flag = GetCancelFlag();
    return flag && flag->load(std::memory_order_relaxed);
  }

protected:
  ~ImagePage() = default;
};

struct ImageOptions {
  bool is_smooth = true;           // else enlarged pictures show their pixels, even if they ask for more
  bool is_high_quality = false;    // reduced pictures are the exact mean of what each pixel covers
  bool draws_black_boxes = false;  // in place of pictures
};

class ImageRenderer {
public:
  explicit ImageRenderer(ImagePage& page, const ImageOptions& options = {}) : m_page(page), m_options(options) {}

  ImageOptions& Options() noexcept { return m_options; }
  void RenderImage(const Matrix2D& device, Element& element);

private:
  struct DrawnPlace;
  void Draw(CachedImage& image, const DrawnPlace& place, const ScanlineStorage* clip, ImageSink& sink);
  void DrawStencil(Element& element, CachedImage& image, const DrawnPlace& place);
  void DrawPicture(Element& element, const DrawnPlace& place);

  ImagePage& m_page;
  ImageOptions m_options;
};

}  // namespace qox::PDF
