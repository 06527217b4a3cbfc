#include "graphics/metafile/MetafileDrawing.h"

#include <cairo-pdf.h>

#include <memory>

#include "base/core/Exception.h"
#include "graphics/image/CairoLock.h"
#include "graphics/metafile/MetafilePlayer.h"

namespace qox::Meta {

DeviceContext::Mix GetMix(RasterOperation operation) {
  using Mix = DeviceContext::Mix;
  if (operation == RasterOperation::darken) return Mix::darken;
  return operation == RasterOperation::lighten || operation == RasterOperation::invert ? Mix::lighten : Mix::copy;
}

// Hatched areas are as light as their lines make them.
Brush MakeBrush(uint32_t style, uint32_t color) {
  constexpr uint32_t kNone = 1, kHatched = 2;
  constexpr double kFree = 0.8;
  return {style != kNone, style == kHatched ? MixColors(color, kWhite, kFree) : color};
}

void FillPattern(RasterOperation operation, Point corner, Point size, DeviceContext& context) {
  if (operation == RasterOperation::black) return context.FillRectangle(corner, size, kBlack);
  if (operation == RasterOperation::white) return context.FillRectangle(corner, size, kWhite);
  if (operation == RasterOperation::pattern && context.brush.is_seen)
    context.FillRectangle(corner, size, context.GetBrushColor());
}

bool IsMetafile(Filters::Filter& file) {
  const size_t size = file.Size();
  const std::span<const uint8_t> begin(size ? file.Begin() : nullptr, size);
  return IsEnhanced(begin) || IsOld(begin);
}

std::string ConvertToPDF(std::span<const uint8_t> file) {
  constexpr double kLargest = 14400, kLeast = 0.1;
  const std::vector<uint8_t> inside = IsEnhanced(file) ? std::vector<uint8_t>() : FindEnhancedInside(file);
  if (!inside.empty()) file = inside;
  const bool is_enhanced = IsEnhanced(file);
  const MetafileFrame frame = is_enhanced ? FindEnhancedFrame(file) : FindOldFrame(file);
  QOX_REQUIRE(frame.width >= kLeast && frame.height >= kLeast, "The metafile has no size");
  const double scale = std::min(1.0, kLargest / std::max(frame.width, frame.height));
  const auto lock = Img::LockCairo();
  std::string result;
  const auto write = [](void* to, const unsigned char* data, unsigned size) {
    static_cast<std::string*>(to)->append(reinterpret_cast<const char*>(data), size);
    return CAIRO_STATUS_SUCCESS;
  };
  const std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)> surface(
      cairo_pdf_surface_create_for_stream(write, &result, frame.width * scale, frame.height * scale),
      [](cairo_surface_t* used) { cairo_surface_destroy(used); });
  const std::unique_ptr<cairo_t, void (*)(cairo_t*)> page(cairo_create(surface.get()),
                                                          [](cairo_t* used) { cairo_destroy(used); });
  DeviceContext context(page.get(), Matrix2D(scale, 0, 0, scale) * frame.device, frame.dot);
  is_enhanced ? PlayEnhanced(file, context) : PlayOld(file, context);
  cairo_surface_finish(surface.get());
  QOX_REQUIRE(cairo_surface_status(surface.get()) == CAIRO_STATUS_SUCCESS, "The metafile can't be drawn");
  return result;
}

}  // namespace qox::Meta
