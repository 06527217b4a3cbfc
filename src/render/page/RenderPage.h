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
// are painted is in RenderPath.cpp, RenderText.cpp and so on. A page is drawn by one thread at a time, and used again
// for the next one.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <set>

#include "base/core/Exception.h"
#include "graphics/vector/PathLines.h"
#include "pdf/content/IPDFElementReader.h"
#include "render/image/ImageRenderer.h"
#include "render/page/ClipStack.h"
#include "render/page/PathHinter.h"
#include "render/paint/GlyphPathCache.h"
#include "render/paint/PatternTile.h"
#include "render/pixel/PixFmt.h"
#include "render/pixel/ShapeSweep.h"

namespace qox::inline Geometry {
struct GlyphOutline;
}

namespace qox::PDF {

class GroupMemory;
class GroupPixels;
struct SoftMaskPlane;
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

// A path that is stroked, and how wide; 0: as thin as can be seen
struct PathStroke {
  const Element& element;
  PathView path;
  const Matrix2D& to_device;  // from the path
  double width;
  bool hints, is_glyph;
};

class RenderPage final : private ImagePage {
public:
  using ErrorReport = std::function<void(const char* message)>;

  RenderPage();
  RenderPage(const RenderPage&) = delete;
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
  const std::atomic<bool>* GetCancelFlag() const override { return m_cancel; }
  using ImagePage::IsCancelled;
  ShapeClip Clip() const { return {m_clips.Mask(), m_options.anti_aliasing, m_cancel}; }
  // An empty rasterizer whose box is that of the clip
  ScanlineRasterizer& NewShape() {
    m_shape.Reset(m_clips.Box());
    m_shape.SetRows(m_pixels.State().clip.y1, m_pixels.State().clip.y2);  // others wouldn't be painted
    return m_shape;
  }
  // Constant alpha and "alpha is shape" for what follows; the colours of an image or a shading don't have the alpha
  // yet.
  void SetAlpha(const GState& state, double opacity, bool colors_have_it);

private:
  // A page that draws a soft mask or a tile for this one: nothing of it yet, but with the same options and memory.
  RenderPage MakeInnerPage() const { return RenderPage(this); }
  explicit RenderPage(const RenderPage* outer);

  // An error costs one element.
  template <class Draw>
  void Guarded(Draw draw) {
    try {
      draw();
    } catch (const Common::Exception& e) {
      m_pixels.ResetColor();
      ReportError(("Error: " + e.GetMessage()).c_str());
    }
  }
  // Content of its own leaves the clip as it was.
  class StateScope;
  // What is drawn into pixels of its own has a clip of its own, too.
  class GroupScope;

  // Elements.cpp
  bool RenderElements();
  bool RenderElement(Element& element, bool culls);
  bool IsOutside(const Rect& box) const;
  Element* SkipState();
  bool RenderForm(Element& element);
  bool ClipBox(Quad quad);
  bool ClipQuad(const Quad& quad);
  bool SetTransparency(const Element& element);  // false when the soft mask hides it all

  // RenderPath.cpp, RenderText.cpp and so on
  void RenderPath(const Element& element, bool is_hidden, bool is_glyph = false);
  void FillPath(const Element& element, PathView path, const Matrix2D& to_device, bool hints);
  void FillBesideStroke(const Element& element, PathView path, const Matrix2D& to_device);
  void SetupStroke(const PathStroke& stroke, ScanlineRasterizer& shape);
  void ClipPath(const Element& element, PathView path, const Matrix2D& to_device, bool fill_was_hinted);
  static bool IsPattern(const ColorSpace& space) { return space && space.GetType() == ColorSpace::e_pattern; }
  void Paint(const Element& element, bool is_fill, ScanlineRasterizer& shape);
  SpanColor UseColor(const GState& state, bool is_fill);

  void RenderText(bool culls);
  void RenderTextRun(Element& text, bool culls, GlyphOutline& clip);
  void FillTextRun(Element& text, bool culls, GlyphPathCache& glyphs, const Matrix2D& glyph_matrix);
  bool PaintStamp(GlyphPathCache::Size& size, uint32_t code, double x, double y, const SpanColor& color);
  bool IsVisible(const GlyphPath& glyph, const Matrix2D& to_device) const;
  void RenderType3Run(Element& text);
  void ClipText(const Element& text, const GlyphOutline& clip);

  // `to_device` leads from the shading's own space. Without a shape, all of the clip is painted.
  void RenderShading(const Shading& shading, const Matrix2D& to_device, const GState& state, bool is_fill,
                     ScanlineRasterizer* shape);
  // Fills the shape with the pattern that the state has as its fill or stroke colour.
  void FillPattern(const Element& element, bool is_fill, ScanlineRasterizer& shape);
  std::shared_ptr<const PatternTile> GetTile(const GState& state, bool is_fill, const Matrix2D& to_device,
                                             const PixelBox& area);
  std::shared_ptr<const PatternTile> DrawTile(const GState& state, bool is_fill, const PatternTile::Key& key);
  void DrawCell(PatternTile& tile, IPDFElementReader& reader, const Matrix2D& to_tile, const Rect& cell);
  void PaintWithInks(const PatternTile& tile, const GState& state, bool is_fill, const PixelBox& area,
                     ScanlineRasterizer& shape);
  ScanlineRasterizer& ClipShape();
  bool IsPainted(ScanlineRasterizer& shape) const {  // some of it is there
    return !shape.Bounds().Intersected(m_pixels.State().clip).IsEmpty();
  }
  // `read` gives the colours of a run of pixels.
  template <class Read>
  void PaintShape(ScanlineRasterizer& shape, Read read) {
    const PixelBox visible = m_pixels.State().clip;
    SweepShape(shape, Clip(), [&](const Scanline& row) {
      if (row.Y() < visible.y1 || row.Y() > visible.y2) return;
      for (const CoverSpan& span : row.Spans()) {
        const int32_t begin = std::max(span.x, visible.x1), end = std::min(span.Last(), visible.x2) + 1;
        if (begin >= end) continue;
        const uint8_t* const covers = span.IsUniform() ? nullptr : span.covers + (begin - span.x);
        m_pixels.BlendColorHSpan(begin, row.Y(), end - begin, read(begin, row.Y(), end - begin), covers, *span.covers);
      }
    });
  }
  // Makes the mask that the pixels have from now on; false when it hides everything.
  bool RenderSoftMask(const SoftMask& mask, const Element& element);
  std::shared_ptr<const SoftMaskPlane> DrawSoftMask(const SoftMask& mask, const Matrix2D& to_device,
                                                    const Rect& group_box, const PixelBox& area);
  bool RenderGroup(Element& element, bool isolated, bool knockout);
  bool DrawGroup(GroupPixels& group);
  static double AreaOf(const PixelBox& box) noexcept { return (1. + box.x2 - box.x1) * (1. + box.y2 - box.y1); }
  void CountLayer(const PixelBox& box, double weight);
  // Without a shape, all of the clip is painted.
  void PaintGroup(GroupPixels& group, double opacity, ScanlineRasterizer* shape = nullptr);
  std::vector<uint8_t> GetCovers(const PixelBox& box, ScanlineRasterizer* shape);

  // ImagePage
  Rect ClipRect() const override { return m_clips.Box(); }
  const ScanlineStorage* GetClipMask() override { return m_clips.Mask(); }
  void HintQuad(Quad& quad) override { m_hinter->HintQuad(quad); }
  void FillPattern(Element& element, const Quad& quad) override;
  void ReportError(const char* message) override;

  RenderOptions m_options;
  ErrorReport m_report;
  const std::atomic<bool>* m_cancel = nullptr;
  SeparationChannels* m_channels = nullptr;
  // The outermost page, whose memory all inner ones use: its hinter, glyphs and groups, and the last tile
  RenderPage* const m_root;
  int m_pattern_depth = 0;     // patterns may lie in patterns
  double m_pattern_cells = 0;  // that were drawn for the outermost one
  // Pixels of groups and soft masks, which the root counts for all.
  struct LayerCount {
    double page = 0;
    double open = 0;  // of those that are being drawn
    int depth = 0;
    double inner = 0;  // of all that lay deep within others
  } m_layers;

  IPDFElementReader* m_reader = nullptr;
  Matrix2D m_device;                  // from the page to the pixels, be they its own or those of a group
  std::set<const SDF::Obj*> m_forms;  // that are being drawn: they aren't drawn again within themselves
  PixFmt m_pixels;
  ClipStack m_clips;
  ScanlineRasterizer m_shape;
  double m_gamma = 1;  // of its covers
  ImageRenderer m_images;
  std::shared_ptr<PathHinter> m_hinter;
  std::shared_ptr<GlyphPathCaches> m_glyphs;
  std::unique_ptr<GroupMemory> m_group_memory;       // of the root
  std::shared_ptr<const SoftMaskPlane> m_soft_mask;  // drawn last, as the next element often has it, too
  std::shared_ptr<const PatternTile> m_tile;         // of the root: the last one, for all inner pages
};

class RenderPage::StateScope {
public:
  explicit StateScope(RenderPage& page) : m_clips(page.m_clips), m_hinter(*page.m_hinter), m_depth(m_hinter.Depth()) {
    page.m_clips.Push();
    m_hinter.SaveState();
  }
  StateScope(const StateScope&) = delete;
  StateScope& operator=(const StateScope&) = delete;
  ~StateScope() { m_hinter.RestoreTo(m_depth); }

private:
  ClipScope m_clips;
  PathHinter& m_hinter;
  size_t m_depth;
};

class RenderPage::GroupScope {
public:
  GroupScope(RenderPage& page, const PixelBox& box)
      : m_page(page),
        m_count(page.m_root->m_layers),
        m_area(AreaOf(box)),
        m_depth(page.m_hinter->Depth()),
        m_device(page.m_device),
        m_clips(Rect(0, 0, box.x2 - box.x1 + 1., box.y2 - box.y1 + 1.)) {
    page.m_hinter->SaveState();
    page.m_hinter->PushOffset(box.x1, box.y1);
    page.m_device.Translate(-box.x1, -box.y1);
    std::swap(page.m_clips, m_clips);
    m_count.open += m_area;
    ++m_count.depth;
  }
  GroupScope(const GroupScope&) = delete;
  GroupScope& operator=(const GroupScope&) = delete;
  ~GroupScope() {
    m_count.open -= m_area;
    --m_count.depth;
    std::swap(m_page.m_clips, m_clips);
    m_page.m_device = m_device;
    m_page.m_hinter->PopOffset();
    m_page.m_hinter->RestoreTo(m_depth);
  }

private:
  RenderPage& m_page;
  LayerCount& m_count;
  const double m_area;
  size_t m_depth;
  Matrix2D m_device;
  ClipStack m_clips;
};

}  // namespace qox::PDF
