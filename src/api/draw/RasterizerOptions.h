// Settings that drawers and rasterizers have in common.
#pragma once

#include <cmath>

#include "base/core/Exception.h"
#include "lumosa/QOX_PDFDraw.h"
#include "render/draw/PDFRasterizer.h"

namespace qox::api {

inline void CheckRasterizerType(uint32_t type) {
  QOX_REQUIRE(type != 1, "Windows GDI usage has been disabled, and the GDI+ rasterizer context cannot be used");
}
inline void SetLayers(PDF::PDFRasterizer& rasterizer, QOX_OCGContext context) {
  rasterizer.SetOCGContext(reinterpret_cast<PDF::OCG::Context*>(context));
}
inline void SetErrorReport(PDF::PDFRasterizer& rasterizer, QOX_ErrorReportProc report, void* data) {
  std::function<void(const char*)> call;
  if (report) call = [=](const char* message) { report(message, data); };
  rasterizer.SetErrorReportProc(std::move(call));
}
inline void SetOverprint(PDF::PDFRasterizer& rasterizer, uint32_t mode) {
  if (mode <= PDF::PDFRasterizer::e_op_pdfx_on) rasterizer.GetOptions().overprint = mode;
}
inline void SetThinLines(PDF::RenderOptions& options, bool pixel_grid_fit, bool stroke_adjust) {
  options.pixel_grid_fit = pixel_grid_fit;
  options.stroke_adjust = stroke_adjust;
}
inline void SetSmoothing(PDF::RenderOptions& options, bool smoothing, bool high_quality) {
  options.images.is_smooth = smoothing;
  options.images.is_high_quality = high_quality;
}

}  // namespace qox::api
