/*
 * Prepares a page for drawing and runs the loop over its elements. Begin resets the state, finds
 * the visible pixels and sets the clip; only when it returns true may RenderNext be called, which
 * draws one element at a time under Guarded. Inner pages share the hinter and glyphs of the root,
 * so Begin clears these only there.
 */
#include "render/page/RenderPage.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "render/paint/GlyphPathCache.h"
#include "render/paint/GroupPixels.h"

namespace qox::PDF {

RenderPage::RenderPage()
    : m_root(this),
      m_images(*this),
      m_hinter(std::make_shared<PathHinter>()),
      m_glyphs(std::make_shared<GlyphPathCaches>()),
      m_group_memory(std::make_unique<GroupMemory>()) {}

// An inner page has no m_group_memory of its own and must go through m_root for it. It also gets
// no channels.
RenderPage::RenderPage(const RenderPage* outer)
    : m_options(outer->m_options),
      m_report(outer->m_report),
      m_cancel(outer->m_cancel),
      m_root(outer->m_root),
      m_images(*this),
      m_hinter(outer->m_hinter),
      m_glyphs(outer->m_glyphs) {
  m_options.stroke_adjust = false;
}

RenderPage::~RenderPage() = default;

void RenderPage::ReportError(const char* message) {
  if (m_report) m_report(message);
}

bool RenderPage::Begin(const PixelTarget& target, IPDFElementReader& reader, const Matrix2D& to_device, const Rect& box,
                       const PixelBox* clip) {
  m_reader = &reader;
  m_device = to_device;
  m_forms.clear();
  m_soft_mask.reset();
  m_pixels.Reset();
  m_pixels.SetTarget(target);
  if (m_channels) {
    m_pixels.Paint().channels = m_channels;
    m_pixels.Paint().keeps_spots = true;
  }
  m_images.Options() = m_options.images;
  if (m_gamma != m_options.gamma) {
    m_gamma = m_options.gamma;
    m_shape.SetGamma(m_gamma);
    if (m_root == this) m_glyphs->Clear();  // their covers follow it
  }
  if (m_root == this) {
    m_tile.reset();
    m_hinter->Reset();
    if (!m_options.caching) m_glyphs->Clear();
  }

  Quad quad = ToQuad(box, to_device);
  PixelBox pixels = target.Picture().Intersected(PixelsOf(BoxOf(quad)));
  if (clip) pixels = pixels.Intersected(*clip);
  m_clips = ClipStack(pixels.ToRect());
  // This also sets the open and inner sums to 0, so CountLayer's limits start anew with the page.
  if (m_root == this) m_layers = {.page = AreaOf(pixels)};
  if (m_clips.IsEmpty()) return false;
  // An upright page needs only the pixel box set above; any other is clipped to its quad as it was
  // before hinting.
  const Quad exact = quad;
  m_hinter->HintClipQuad(quad);
  return IsUpright(quad) || ClipQuad(exact);
}

bool RenderPage::RenderNext() {
  if (IsCancelled()) return false;
  // An error leaves this true, so the loop goes on with the next element.
  bool has_more = true;
  Guarded([&] {
    Element* const element = m_reader->Next();
    has_more = element;
    if (element) RenderElement(*element, true);
  });
  return has_more;
}

void RenderPage::Render(const PixelTarget& target, IPDFElementReader& reader, const Matrix2D& to_device,
                        const Rect& box, const PixelBox* clip) {
  if (!Begin(target, reader, to_device, box, clip)) return;
  while (RenderNext()) {
  }
}

void RenderPage::ReleaseMemory() {
  m_glyphs->Clear();
  m_shape = {};
  // It has to match the new m_shape: with a gamma of 1.8 in the options, Begin then sees a
  // difference and sets it again.
  m_gamma = 1;
  m_tile.reset();
  m_soft_mask.reset();
  *m_group_memory = {};
}

void RenderPage::SetAlpha(const GState& state, double opacity, bool colors_have_it) {
  PaintState& paint = m_pixels.Paint();
  paint.const_alpha = opacity < 1 ? static_cast<uint8_t>(std::max(opacity, 0.) * 255) : 255;
  paint.colors_have_alpha = colors_have_it;
  paint.alpha_is_shape = state.GetAISFlag() && paint.group_shape;
}

}  // namespace qox::PDF
