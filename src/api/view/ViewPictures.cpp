// How a viewer draws, and the picture that its window shows.
#include <cmath>

#include "api/colour/Colour.h"
#include "api/draw/RasterizerOptions.h"
#include "api/frame/Filters.h"
#include "api/values/RectHandle.h"
#include "api/view/Viewer.h"
#include "base/core/Rounding.h"
#include "graphics/pixel/Color32.h"
#include "pdf/content/ContentRecord.h"
#include "render/draw/GradientMap.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using View::DrawSettings;

namespace {

template <class Change>
QOX_Exception ChangeSettings(QOX_PDFView view, Change change, bool draws_again = true) {
  return Guard([&] { Viewer(view).ChangeSettings(change, draws_again); });
}

}  // namespace

QOX_Exception QOX_PDFViewGetBuffer(QOX_PDFView view, const uint8_t** result) {
  return Guard([&] { *result = Viewer(view).GetBuffer(); });
}
QOX_Exception QOX_PDFViewGetBufferWidth(QOX_PDFView view, int32_t* result) {
  return Guard([&] { *result = Viewer(view).GetViewport().Width(); });
}
QOX_Exception QOX_PDFViewGetBufferHeight(QOX_PDFView view, int32_t* result) {
  return Guard([&] { *result = Viewer(view).GetViewport().Height(); });
}
QOX_Exception QOX_PDFViewGetBufferStride(QOX_PDFView view, int32_t* result) {
  return Guard([&] { *result = Viewer(view).GetViewport().Width() * 4; });
}
QOX_Exception QOX_PDFViewUpdateBuffer(QOX_PDFView view) {
  return Guard([&] { Viewer(view).UpdateBuffer(); });
}
QOX_Exception QOX_PDFViewIsFinishedRendering(QOX_PDFView view, bool visible_region_only, bool* result) {
  return Guard([&] { *result = Viewer(view).IsFinishedRendering(visible_region_only); });
}
QOX_Exception QOX_PDFViewCancelRendering(QOX_PDFView view) {
  return Guard([&] { Viewer(view).CancelRendering(); });
}
QOX_Exception QOX_PDFViewUpdate(QOX_PDFView view, bool all) {
  return Guard([&] { Viewer(view).Update(all); });
}
QOX_Exception QOX_PDFViewUpdate2(QOX_PDFView view, const QOX_Rect* update) {
  return Guard([&] { Viewer(view).UpdateScreen(Value(update)); });
}

QOX_Exception QOX_PDFViewSetRenderBeginProc(QOX_PDFView view, QOX_PDFViewRenderBeginProc proc, void* data) {
  const auto set = [=](DrawSettings& settings) {
    settings.on_begin = nullptr;
    if (proc) settings.on_begin = [=] { proc(data); };
  };
  return ChangeSettings(view, set, false);
}
QOX_Exception QOX_PDFViewSetRenderFinishProc(QOX_PDFView view, QOX_PDFViewRenderFinishProc proc, void* data) {
  const auto set = [=](DrawSettings& settings) {
    settings.on_end = nullptr;
    if (proc) settings.on_end = [=](bool is_cancelled) { proc(data, is_cancelled); };
  };
  return ChangeSettings(view, set, false);
}
QOX_Exception QOX_PDFViewSetRequestRenderinWorkerThreadProc(QOX_PDFView view,
                                                            QOX_PDFViewRequestRenderInWorkerThreadProc, void*) {
  return Guard([&] { Viewer(view); });
}
QOX_Exception QOX_PDFViewSetErrorReportProc(QOX_PDFView view, QOX_ErrorReportProc proc, void* data) {
  const auto set = [=](DrawSettings& settings) {
    settings.on_error = nullptr;
    if (proc) settings.on_error = [=](const char* message) { proc(message, data); };
  };
  return ChangeSettings(view, set, false);
}
QOX_Exception QOX_PDFViewSetCurrentPageProc(QOX_PDFView view, QOX_PDFViewCurrentPageProc proc, void* data) {
  return Guard([&] {
    View::View::PageReport report;
    if (proc)
      report = [=](uint32_t page, uint32_t count) {
        proc(static_cast<int32_t>(page), static_cast<int32_t>(count), data);
      };
    Viewer(view).SetPageReport(std::move(report));
  });
}
QOX_Exception QOX_PDFViewSetCurrentZoomProc(QOX_PDFView view, QOX_PDFViewCurrentZoomProc proc, void* data) {
  return Guard([&] {
    View::View::ZoomReport report;
    if (proc) report = [=](double zoom) { proc(zoom, data); };
    Viewer(view).SetZoomReport(std::move(report));
  });
}
QOX_Exception QOX_PDFViewSetJavaScriptEventCallBack(QOX_PDFView view, QOX_PDFViewJavaScriptEventProc proc, void* data) {
  return Guard([&] { Viewer(view).SetScriptReport(proc, data); });
}

QOX_Exception QOX_PDFViewSetRasterizerType(QOX_PDFView view, int32_t type) {
  return Guard([&] {
    CheckRasterizerType(static_cast<uint32_t>(type));
    Viewer(view).Update(true);
  });
}
QOX_Exception QOX_PDFViewSetGamma(QOX_PDFView view, double gamma) {
  return ChangeSettings(view, [=](DrawSettings& settings) { settings.options.gamma = gamma; });
}
QOX_Exception QOX_PDFViewSetOverprint(QOX_PDFView view, int32_t mode) {
  return ChangeSettings(view, [=](DrawSettings& settings) {
    const auto value = static_cast<uint32_t>(mode);
    if (value <= PDF::PDFRasterizer::e_op_pdfx_on) settings.options.overprint = value;
  });
}
QOX_Exception QOX_PDFViewSetAntiAliasing(QOX_PDFView view, bool enable) {
  return ChangeSettings(view, [=](DrawSettings& settings) { settings.options.render.anti_aliasing = enable; });
}
QOX_Exception QOX_PDFViewSetPathHinting(QOX_PDFView view, bool enable) {
  return ChangeSettings(view, [=](DrawSettings& settings) { settings.options.render.path_hinting = enable; });
}
QOX_Exception QOX_PDFViewSetThinLineAdjustment(QOX_PDFView view, bool pixel_grid_fit, bool stroke_adjust) {
  const auto set = [=](DrawSettings& settings) {
    SetThinLines(settings.options.render, pixel_grid_fit, stroke_adjust);
  };
  return ChangeSettings(view, set);
}
QOX_Exception QOX_PDFViewSetImageSmoothing(QOX_PDFView view, bool smoothing_enabled) {
  const auto set = [=](DrawSettings& settings) { SetSmoothing(settings.options.render, smoothing_enabled, false); };
  return ChangeSettings(view, set, false);
}
QOX_Exception QOX_PDFViewSetViewerCache(QOX_SDFDoc doc, uint64_t max_cache_size, bool) {
  return Guard([&] { Unwrap<SDF::Document>(doc).Part<PDF::ContentRecords>().SetCapacity(max_cache_size); });
}
QOX_Exception QOX_PDFViewSetCaching(QOX_PDFView view, bool enabled) {
  return ChangeSettings(
      view, [=](DrawSettings& settings) { settings.options.render.caching = enabled; }, false);
}
QOX_Exception QOX_PDFViewSetDrawAnnotations(QOX_PDFView view, bool render_annots) {
  return ChangeSettings(view, [=](DrawSettings& settings) { settings.options.draw_annotations = render_annots; });
}
QOX_Exception QOX_PDFViewSetHighlightFields(QOX_PDFView view, bool highlight_fields) {
  return ChangeSettings(view, [=](DrawSettings& settings) { settings.options.highlight_fields = highlight_fields; });
}
QOX_Exception QOX_PDFViewHideAnnotation(QOX_PDFView view, QOX_Annot annot) {
  const auto hide = [=](DrawSettings& settings) {
    const SDF::Obj* const object = ObjectOf(annot);
    if (object && object->GetDoc()) settings.hidden[object] = object->GetDoc()->GetUUID();
  };
  return ChangeSettings(view, hide, false);
}
QOX_Exception QOX_PDFViewShowAnnotation(QOX_PDFView view, QOX_Annot annot) {
  return ChangeSettings(
      view, [=](DrawSettings& settings) { settings.hidden.erase(ObjectOf(annot)); }, false);
}
QOX_Exception QOX_PDFViewSetPageBorderVisibility(QOX_PDFView view, bool visible) {
  return ChangeSettings(view, [=](DrawSettings& settings) { settings.has_border = visible; });
}
QOX_Exception QOX_PDFViewSetPageTransparencyGrid(QOX_PDFView view, bool enable) {
  return ChangeSettings(view, [=](DrawSettings& settings) { settings.has_grid = enable; });
}
QOX_Exception QOX_PDFViewSetDefaultPageColor(QOX_PDFView view, uint8_t red, uint8_t green, uint8_t blue) {
  return ChangeSettings(view, [=](DrawSettings& settings) { settings.options.page_color = {red, green, blue}; });
}
QOX_Exception QOX_PDFViewSetBackgroundColor(QOX_PDFView view, uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha) {
  return Guard([&] { Viewer(view).SetBackgroundColor(red, green, blue, alpha); });
}

QOX_Exception QOX_PDFViewSetOCGContext(QOX_PDFView view, QOX_OCGContext context) {
  return Guard([&] { Viewer(view).SetLayers(reinterpret_cast<const PDF::OCG::Context*>(context)); });
}
QOX_Exception QOX_PDFViewGetOCGContext(QOX_PDFView view, QOX_OCGContext* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_OCGContext>(Viewer(view).GetLayers()); });
}
QOX_Exception QOX_PDFViewUpdateOCGContext(QOX_PDFView view) {
  return Guard([&] { Viewer(view).UpdateLayers(); });
}

QOX_Exception QOX_PDFViewSetColorPostProcessMode(QOX_PDFView view, int32_t mode) {
  return Guard([&] {
    View::View& viewer = Viewer(view);
    const auto wanted = static_cast<PDF::ColorPostProcess::Mode>(mode);
    if (viewer.GetSettings()->options.post_process.mode == wanted) return;
    viewer.ChangeSettings([=](DrawSettings& settings) { settings.options.post_process.mode = wanted; });
  });
}
QOX_Exception QOX_PDFViewGetColorPostProcessMode(QOX_PDFView view, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Viewer(view).GetSettings()->options.post_process.mode); });
}
QOX_Exception QOX_PDFViewSetColorPostProcessColors(QOX_PDFView view, uint32_t white_color, uint32_t black_color) {
  return ChangeSettings(view, [=](DrawSettings& settings) {
    settings.options.post_process.SetColors(white_color, black_color);
    settings.options.post_process.mode = PDF::ColorPostProcess::e_gradient_map;
  });
}
QOX_Exception QOX_PDFViewSetColorPostProcessMapFile(QOX_PDFView view, QOX_Filter image) {
  return Guard([&] {
    std::vector<uint32_t> colors = PDF::ReadGradientMap(TakeInput(image));
    Viewer(view).ChangeSettings([&](DrawSettings& settings) {
      settings.options.post_process.colors = std::move(colors);
      settings.options.post_process.mode = PDF::ColorPostProcess::e_gradient_map;
    });
  });
}
QOX_Exception QOX_PDFViewGetPostProcessedColor(QOX_PDFView view, const QOX_ColorPt* color, QOX_ColorPt* result) {
  return Guard([&] {
    const PDF::ColorPt& given = Value(color);
    std::array<uint8_t, 4> pixel{0, 0, 0, 255};
    for (int i = 0; i < 3; ++i) pixel[2 - i] = static_cast<uint8_t>(std::max(RoundEven(given.Get(i) * 255), 0));
    Viewer(view).GetSettings()->options.post_process.Apply({pixel.data(), 1, 1, 4, 4, 8});
    Value(result) = PDF::ColorPt(pixel[2] / 255., pixel[1] / 255., pixel[0] / 255., pixel[3] / 255.);
  });
}
