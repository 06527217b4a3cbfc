#include "lumosa/QOX_PDFRasterizer.h"

#include <chrono>

#include "api/draw/RasterizerOptions.h"
#include "api/draw/SeparationVector.h"
#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/values/Matrix.h"
#include "api/values/OwnedBitmap.h"
#include "api/values/RectHandle.h"
#include "render/draw/ChunkRenderer.h"

using namespace qox;
using namespace qox::api;
using PDF::ChunkRenderer;
using PDF::PDFRasterizer;

namespace {

PDFRasterizer& Rasterizer(QOX_PDFRasterizer handle) { return Unwrap<PDFRasterizer>(handle); }
PDFRasterizer::Options& Options(QOX_PDFRasterizer handle) { return Rasterizer(handle).GetOptions(); }

// A C program sets a plain byte; it is read as what other threads may change.
PDFRasterizer::CancelFlag ToCancelFlag(const bool* flag) {
  static_assert(sizeof(std::atomic<bool>) == sizeof(bool) && std::atomic<bool>::is_always_lock_free);
  return reinterpret_cast<PDFRasterizer::CancelFlag>(flag);
}

const Rect* Clip(const QOX_Rect* rect) { return rect ? &Value(rect) : nullptr; }

// The arguments that both ways of drawing have in common
struct Job {
  PDF::Page page;
  PDF::BitmapTarget target;
  Matrix2D device;
  const Rect* clip;

  Job(QOX_Page page, void* image, int32_t width, int32_t height, int32_t stride, int32_t components, bool demultiply,
      const QOX_Matrix2D* matrix, const QOX_Rect* rect)
      : page(&Unwrap<SDF::Obj>(page)),
        target{&Unwrap<uint8_t>(image), width, height, stride, components, demultiply},
        device(Value(matrix)),
        clip(Clip(rect)) {}
};

}  // namespace

QOX_Exception QOX_PDFRasterizerCreate(int32_t type, QOX_PDFRasterizer* result) {
  return Guard([&] {
    CheckRasterizerType(static_cast<uint32_t>(type));
    *result = reinterpret_cast<QOX_PDFRasterizer>(new PDFRasterizer);
  });
}
QOX_Exception QOX_PDFRasterizerDestroy(QOX_PDFRasterizer rasterizer) {
  return Guard([&] { Take<PDFRasterizer>(rasterizer); });
}
QOX_Exception QOX_PDFRasterizerSetRasterizerType(QOX_PDFRasterizer rasterizer, int32_t type) {
  return Guard([&] { Rasterizer(rasterizer), CheckRasterizerType(static_cast<uint32_t>(type)); });
}
QOX_Exception QOX_PDFRasterizerGetRasterizerType(QOX_PDFRasterizer rasterizer, int32_t* result) {
  return Guard([&] { Rasterizer(rasterizer), *result = 0; });
}

QOX_Exception QOX_PDFRasterizerSetDrawAnnotations(QOX_PDFRasterizer rasterizer, bool enable) {
  return Guard([&] { Options(rasterizer).draw_annotations = enable; });
}
QOX_Exception QOX_PDFRasterizerSetHighlightFields(QOX_PDFRasterizer rasterizer, bool highlight) {
  return Guard([&] { Options(rasterizer).highlight_fields = highlight; });
}
QOX_Exception QOX_PDFRasterizerSetDrawUIElements(QOX_PDFRasterizer rasterizer, bool draw_ui_elements) {
  return Guard([&] { Options(rasterizer).draw_ui_elements = draw_ui_elements; });
}
QOX_Exception QOX_PDFRasterizerSetAnnotationState(QOX_PDFRasterizer rasterizer, QOX_Annot annot, int32_t state) {
  return Guard([&] {
    if (annot) Rasterizer(rasterizer).HideAnnotation(Unwrap<SDF::Obj>(annot), state != 0);
  });
}
QOX_Exception QOX_PDFRasterizerSetPrintMode(QOX_PDFRasterizer rasterizer, bool is_printing) {
  return Guard([&] { Options(rasterizer).print_mode = is_printing; });
}
QOX_Exception QOX_PDFRasterizerSetOCGContext(QOX_PDFRasterizer rasterizer, QOX_OCGContext context) {
  return Guard([&] { SetLayers(Rasterizer(rasterizer), context); });
}
QOX_Exception QOX_PDFRasterizerSetOverprint(QOX_PDFRasterizer rasterizer, int32_t mode) {
  return Guard([&] { SetOverprint(Rasterizer(rasterizer), static_cast<uint32_t>(mode)); });
}
QOX_Exception QOX_PDFRasterizerSetAntiAliasing(QOX_PDFRasterizer rasterizer, bool enable) {
  return Guard([&] { Options(rasterizer).render.anti_aliasing = enable; });
}
QOX_Exception QOX_PDFRasterizerSetPathHinting(QOX_PDFRasterizer rasterizer, bool enable) {
  return Guard([&] { Options(rasterizer).render.path_hinting = enable; });
}
QOX_Exception QOX_PDFRasterizerSetThinLineAdjustment(QOX_PDFRasterizer rasterizer, bool pixel_grid_fit,
                                                     bool stroke_adjust) {
  return Guard([&] { SetThinLines(Options(rasterizer).render, pixel_grid_fit, stroke_adjust); });
}
QOX_Exception QOX_PDFRasterizerSetThinLineScaling(QOX_PDFRasterizer rasterizer, double scaling) {
  return Guard([&] { Options(rasterizer).render.thin_line_scale = std::abs(scaling); });
}
QOX_Exception QOX_PDFRasterizerSetGamma(QOX_PDFRasterizer rasterizer, double exponent) {
  return Guard([&] { Options(rasterizer).gamma = exponent; });
}
QOX_Exception QOX_PDFRasterizerSetImageSmoothing(QOX_PDFRasterizer rasterizer, bool smoothing, bool high_quality) {
  return Guard([&] { SetSmoothing(Options(rasterizer).render, smoothing, high_quality); });
}
QOX_Exception QOX_PDFRasterizerSetCaching(QOX_PDFRasterizer rasterizer, bool enable) {
  return Guard([&] { Options(rasterizer).render.caching = enable; });
}
QOX_Exception QOX_PDFRasterizerEnableDisplayListCaching(QOX_PDFRasterizer rasterizer, bool enable) {
  return Guard([&] { Rasterizer(rasterizer).KeepContent(enable); });
}
QOX_Exception QOX_PDFRasterizerSetColorPostProcessMode(QOX_PDFRasterizer rasterizer, int32_t mode) {
  return Guard([&] { Options(rasterizer).post_process.mode = static_cast<PDF::ColorPostProcess::Mode>(mode); });
}
QOX_Exception QOX_PDFRasterizerGetColorPostProcessMode(QOX_PDFRasterizer rasterizer, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Options(rasterizer).post_process.mode); });
}
QOX_Exception QOX_PDFRasterizerSetNightModeTuning(QOX_PDFRasterizer rasterizer, double contrast, double saturation,
                                                  double flipness) {
  return Guard([&] {
    PDF::ColorPostProcess& process = Options(rasterizer).post_process;
    process.contrast = contrast;
    process.saturation = saturation;
    process.flipness = flipness;
  });
}
QOX_Exception QOX_PDFRasterizerSetErrorReportProc(QOX_PDFRasterizer rasterizer, QOX_ErrorReportProc report,
                                                  void* data) {
  return Guard([&] { SetErrorReport(Rasterizer(rasterizer), report, data); });
}

QOX_Exception QOX_PDFRasterizerRasterizeToMemory(QOX_PDFRasterizer rasterizer, QOX_Page page, void* in_out_image,
                                                 int32_t width, int32_t height, int32_t stride, int32_t components,
                                                 bool demultiply, const QOX_Matrix2D* device, const QOX_Rect* clip,
                                                 const void*, const bool* cancel) {
  return Guard([&] {
    const Job job(page, in_out_image, width, height, stride, components, demultiply, device, clip);
    Rasterizer(rasterizer).Rasterize(job.page, job.target, job.device, job.clip, ToCancelFlag(cancel));
  });
}
QOX_Exception QOX_PDFRasterizerRasterizeAnnot(QOX_PDFRasterizer rasterizer, QOX_Annot annot, QOX_Page page,
                                              const QOX_Matrix2D* device, bool demultiply, const void*,
                                              QOX_OwnedBitmap* result) {
  return Guard([&] {
    const auto drawn = Rasterizer(rasterizer)
                           .RasterizeAnnot(Unwrap<SDF::Obj>(annot), &Unwrap<SDF::Obj>(page), Value(device), demultiply);
    *result = nullptr;
    if (!drawn) return;
    auto bitmap = std::make_unique<OwnedBitmap>();
    bitmap->pixels = AlignedBuffer<16>(drawn->pixels.size());
    std::copy(drawn->pixels.begin(), drawn->pixels.end(), bitmap->pixels.data());
    bitmap->width = static_cast<uint32_t>(drawn->width);
    bitmap->height = static_cast<uint32_t>(drawn->height);
    *result = NewHandle(std::move(bitmap));
  });
}
QOX_Exception QOX_PDFRasterizerRasterizeSeparations(QOX_PDFRasterizer rasterizer, QOX_Page page, int32_t width,
                                                    int32_t height, const QOX_Matrix2D* device, const QOX_Rect* clip,
                                                    const void*, QOX_Vector* result) {
  return Guard([&] {
    *result = NewVector(
        Rasterizer(rasterizer).RasterizeSeparations(&Unwrap<SDF::Obj>(page), width, height, Value(device), Clip(clip)));
  });
}

QOX_Exception QOX_PDFRasterizerGetChunkRenderer(QOX_PDFRasterizer rasterizer, QOX_Page page, void* in_out_image,
                                                int32_t width, int32_t height, int32_t stride, int32_t components,
                                                bool demultiply, const QOX_Matrix2D* device, const QOX_Rect* clip,
                                                const void*, const bool* cancel, QOX_ChunkRenderer* result) {
  return Guard([&] {
    const Job job(page, in_out_image, width, height, std::abs(stride), components, demultiply, device, clip);
    *result = reinterpret_cast<QOX_ChunkRenderer>(
        new ChunkRenderer(Rasterizer(rasterizer), job.page, job.target, job.device, job.clip, ToCancelFlag(cancel)));
  });
}
QOX_Exception QOX_PDFRasterizerGetChunkRendererPath(QOX_PDFRasterizer rasterizer, QOX_Page page, QOX_UString file_path,
                                                    int32_t width, int32_t height, bool demultiply,
                                                    const QOX_Matrix2D* device, const QOX_Rect* clip, const void*,
                                                    const bool* cancel, QOX_ChunkRenderer* result) {
  return Guard([&] {
    const PDF::BitmapTarget target{nullptr, width, height, 0, 4, demultiply};
    *result = reinterpret_cast<QOX_ChunkRenderer>(
        new ChunkRenderer(Rasterizer(rasterizer), &Unwrap<SDF::Obj>(page), target, Value(device), Clip(clip),
                          ToCancelFlag(cancel), Text(file_path).ConvertToUtf8()));
  });
}
QOX_Exception QOX_PDFRasterizerUpdateBuffer(QOX_PDFRasterizer rasterizer) {
  return Guard([&] { Rasterizer(rasterizer).UpdateBuffer(); });
}

QOX_Exception QOX_ChunkRendererRenderNext(QOX_ChunkRenderer renderer, bool* more) {
  return Guard([&] { *more = Unwrap<ChunkRenderer>(renderer).RenderNext(); });
}
QOX_Exception QOX_ChunkRendererRenderForTimePeriod(QOX_ChunkRenderer renderer, int32_t milliseconds, bool* more) {
  return Guard([&] {
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
    while (std::chrono::steady_clock::now() < end && (*more = Unwrap<ChunkRenderer>(renderer).RenderNext())) {
    }
  });
}
QOX_Exception QOX_ChunkRendererDestroy(QOX_ChunkRenderer renderer) {
  return Guard([&] { Take<ChunkRenderer>(renderer); });
}
