// Draws content into pixels, element by element.
//
//   RenderPage page;
//   page.Options().path_hinting = false;
//   page.SetErrorReport(...);                       // an error costs one element
//   reader.Begin(pdf_page);
//   page.Render(target, reader, to_device, box);    // all of it, or
//   if (page.Begin(target, reader, to_device, box))
//     while (page.RenderNext()) ...                 // step by step
//   reader.End();
//
// `to_device` leads from the space of the page to its pixels. These are mixed with what the target holds, which is
// usually nothing: all bytes 0.
//
// The work is spread over files: RenderPage.cpp has the loop, Elements.cpp what each kind of element needs; how they
// are painted is in render/paint. A page is drawn by one thread at a time, and used again for the next one.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <set>

#include "graphics/vector/PathAdaptors.h"
#include "pdf/content/IPDFElementReader.h"
#include "render/image/ImageRenderer.h"
#include "render/page/ClipStack.h"
#include "render/page/PathHinter.h"
#include "render/pixel/PixFmt.h"
#include "render/pixel/ShapeFill.h"

namespace qox::PDF {

class GlyphPathCaches;
class GlyphPathElement;
class Shading;

struct RenderOptions {
  bool anti_aliasing = true;
  bool path_hinting = true;
  bool pixel_grid_fit = false;  // thin strokes become whole pixels
  bool stroke_adjust = true;    // no stroke is thinner than a pixel
  double thin_line_scale = 1;   // of lines whose width is 0
  double gamma = 1;             // of covers
  bool caching = true;          // glyphs are kept from page to page
  bool ignores_groups = false;  // groups are drawn as if they were neither isolated nor knockout
  bool ignores_blend_modes = false;
  ImageOptions images;
};

class RenderPage final : private ImagePage {
public:
  using ErrorReport = std::function<void(const char* message)>;
  using Matrix2D = Common::Matrix2D;

  RenderPage();
  explicit RenderPage(const RenderPage& parent);  // for a soft mask or a tile: with the same options
  RenderPage& operator=(const RenderPage&) = delete;
  ~RenderPage();

  RenderOptions& Options() noexcept { return m_options; }
  void SetErrorReport(ErrorReport report) { m_report = std::move(report); }
  void SetCancel(const std::atomic<bool>* cancel) noexcept { m_cancel = cancel; }
  // Where spot inks are kept apart. Null: they are painted as process colours.
  void SetChannels(SeparationChannels* channels) noexcept { m_channels = channels; }

  // `box` is in the space of the page; nothing is drawn outside of it or of `clip`, a box of pixels. False when nothing
  // of it shows.
  bool Begin(const PixelTarget& target, IPDFElementReader& reader, const Matrix2D& to_device, const Rect& box,
             const PixelBox* clip = nullptr);
  bool RenderNext();  // false at the end, or when it was cancelled
  void Render(const PixelTarget& target, IPDFElementReader& reader, const Matrix2D& to_device, const Rect& box,
              const PixelBox* clip = nullptr);
  void ReleaseMemory();

  // For what paints: shadings, patterns, images
  PixFmt& Pixels() override { return m_pixels; }
  ClipStack& Clips() noexcept { return m_clips; }
  PathHinter& Hinter() noexcept { return *m_hinter; }
  IPDFElementReader& Reader() const noexcept { return *m_reader; }
  bool IsCancelled() const override { return m_cancel && m_cancel->load(std::memory_order_relaxed); }
  ShapeClip Clip() const { return {m_clips.Mask(), m_options.anti_aliasing, m_cancel}; }
  // An empty rasterizer whose box is that of the clip
  ScanlineRasterizer& NewShape() {
    m_shape.Reset(m_clips.Box());
    return m_shape;
  }
  // Constant alpha and "alpha is shape" for what follows; the colours of an image or a shading don't have the alpha
  // yet.
  void SetAlpha(const GState& state, double opacity, bool colors_have_it);

private:
  // Elements.cpp. Forms that are being drawn aren't drawn again within themselves.
  using Forms = std::set<const SDF::Obj*>;
  bool RenderElements(Forms& forms, const Matrix2D& device);
  bool RenderElement(Forms& forms, Element& element, const Matrix2D& device, bool culls);
  bool IsOutside(const Rect& box) const;
  bool RenderForm(Forms& forms, Element& element, const Matrix2D& device);
  bool ClipQuad(const PathHinter::Quad& quad);
  bool SetTransparency(Element& element, const Matrix2D& device);  // false when the soft mask hides it all

  // render/paint. All take the matrix from the page to its pixels; the element has the rest.
  enum class PathUse : uint8_t { path, glyph, piece };
  void RenderPath(const Element& element, const Matrix2D& device, bool is_hidden, PathUse use);
  void RenderText(Forms& forms, const Matrix2D& device, bool culls);
  // The colours of the shading within the clip. `to_device` leads from the shading's own space.
  void RenderShading(const Shading& shading, const Matrix2D& to_device, const GState& state);
  // Fills the shape with the pattern that the state has as its fill or stroke colour.
  void FillPattern(const Element& element, bool is_fill, const Matrix2D& device, ScanlineRasterizer& shape);
  // Makes the mask that the pixels have from now on; false when it hides everything.
  bool RenderSoftMask(const SoftMask& mask, const Element& element, const Matrix2D& device);
  bool RenderGroup(Element& element, bool isolated, bool knockout, const Matrix2D& device);

  // ImagePage
  Rect ClipRect() const override { return m_clips.Box(); }
  const ScanlineStorage* GetClipMask() override { return m_clips.Mask(); }
  void HintQuad(ImageQuad& quad) override { m_hinter->HintQuad(quad); }
  void FillPattern(Element& element, const ImageQuad& quad) override;
  void ReportError(const char* message) override;

  RenderOptions m_options;
  ErrorReport m_report;
  const std::atomic<bool>* m_cancel = nullptr;
  SeparationChannels* m_channels = nullptr;

  IPDFElementReader* m_reader = nullptr;
  Matrix2D m_device;  // of the page that is drawn
  Forms m_forms;
  PixFmt m_pixels;
  ClipStack m_clips;
  std::shared_ptr<PathHinter> m_hinter;  // a child page has its parent's
  ScanlineRasterizer m_shape;
  ImageRenderer m_images;
  std::unique_ptr<GlyphPathCaches> m_glyphs;
};

}  // namespace qox::PDF
