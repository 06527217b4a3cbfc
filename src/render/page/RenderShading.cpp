// The part of RenderPage that paints shadings.
#include "render/page/RenderPage.h"
#include "render/paint/ShadingColors.h"

namespace qox::PDF {

// Without a shape the shading fills the whole clip, and its background is left out.
void RenderPage::RenderShading(const Shading& shading, const Matrix2D& to_device, const GState& state, bool is_fill,
                               ScanlineRasterizer* shape) {
  const ClipScope clip(m_clips);
  if (shading->HasBBox()) {
    m_clips.Push();
    // Returns before UseColorSpace, so there is nothing for ResetColor to undo.
    if (!ClipQuad(ToQuad(shading->GetBBox(), to_device))) return;
  }
  const ColorSpace space = shading.GetColorSpace();
  m_pixels.UseColorSpace(space,
                         {is_fill ? state.GetFillOverprint() : state.GetStrokeOverprint(), state.GetOverprintMode()});
  std::vector<uint8_t> background;
  if (shape && shading->HasBackground()) {
    background.resize(static_cast<size_t>(m_pixels.ColorSize()));
    m_pixels.ResolveColor(space, shading->GetBackground(), 1, background.data());
  }
  // When Create yields nothing, no pixel is painted, but the colour is still reset below.
  if (const auto colors =
          ShadingColors::Create(shading, to_device, PixelsOf(m_clips.Box()), m_pixels, std::move(background))) {
    std::vector<uint8_t> row;
    PaintShape(shape ? *shape : ClipShape(), [&](int32_t x, int32_t y, int32_t count) {
      // One buffer serves all spans, so a returned row is valid until the next call.
      row.resize(static_cast<size_t>(count) * static_cast<size_t>(m_pixels.ColorSize()));
      colors->Read(x, y, count, row.data());
      return row.data();
    });
  }
  m_pixels.ResetColor();
}

}  // namespace qox::PDF
