/*
 * Renders PDF pages to image files, streams or bitmaps in memory for C callers. The handle owns a
 * PDFDraw, which lasts from create to destroy and carries the settings from call to call. Size,
 * page box, clipping and rotation are set on the drawer itself; most choices about how content is
 * painted go into the options of its rasterizer. Settings should be made before the export or
 * bitmap call they are meant for.
 */
#include "lumosa/QOX_PDFDraw.h"

#include "api/draw/RasterizerOptions.h"
#include "api/draw/SeparationVector.h"
#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/SameValues.h"
#include "api/values/RectHandle.h"
#include "io/streams/FilterRW.h"
#include "render/draw/PDFDraw.h"

using namespace qox;
using namespace qox::api;
using PDF::PDFDraw;

// The page box is cast from a plain number, so all six boxes are compared and a mismatch stops the
// build. The view preference calls rely on the same numbers.
static_assert(SameValues({QOX_PageMediaBox, QOX_PageCropBox, QOX_PageBleedBox, QOX_PageTrimBox, QOX_PageArtBox,
                          QOX_PageUserCropBox},
                         {PDF::PageBox::media, PDF::PageBox::crop, PDF::PageBox::bleed, PDF::PageBox::trim,
                          PDF::PageBox::art, PDF::PageBox::user_crop}));

namespace {

PDFDraw& Drawer(QOX_PDFDraw handle) { return Unwrap<PDFDraw>(handle); }
// Returns a reference into the drawer's rasterizer, so an assignment to a field below lasts for
// later drawing. Returning a copy would lose each setting.
PDF::PDFRasterizer::Options& Options(QOX_PDFDraw handle) { return Drawer(handle).GetRasterizer().GetOptions(); }

}  // namespace

QOX_Exception QOX_PDFDrawCreate(double dpi, QOX_PDFDraw* result) {
  // The handle is the bare pointer to the new drawer, which the caller owns until it is given to
  // QOX_PDFDrawDestroy.
  return Guard([&] { *result = reinterpret_cast<QOX_PDFDraw>(new PDFDraw(dpi)); });
}
QOX_Exception QOX_PDFDrawDestroy(QOX_PDFDraw draw) {
  // Take brings ownership back from the handle, and as its result is not kept, the drawer ends
  // here. The handle must not be used afterwards.
  return Guard([&] { Take<PDFDraw>(draw); });
}

QOX_Exception QOX_PDFDrawSetRasterizerType(QOX_PDFDraw draw, uint32_t type) {
  // The comma makes the order certain: the handle is unwrapped first, then the type is checked.
  // The type is not stored in the drawer.
  return Guard([&] { Drawer(draw), CheckRasterizerType(type); });
}

QOX_Exception QOX_PDFDrawSetDPI(QOX_PDFDraw draw, double dpi) {
  return Guard([&] { Drawer(draw).SetDPI(dpi); });
}
QOX_Exception QOX_PDFDrawSetImageSize(QOX_PDFDraw draw, int32_t width, int32_t height, bool keep_aspect_ratio) {
  return Guard([&] { Drawer(draw).SetImageSize(width, height, keep_aspect_ratio); });
}
QOX_Exception QOX_PDFDrawSetPageBox(QOX_PDFDraw draw, uint32_t box) {
  return Guard([&] { Drawer(draw).SetPageBox(static_cast<PDF::PageBox>(box)); });
}
QOX_Exception QOX_PDFDrawSetClipRect(QOX_PDFDraw draw, const QOX_Rect* rect) {
  return Guard([&] { Drawer(draw).SetClipRect(Value(rect)); });
}
QOX_Exception QOX_PDFDrawSetFlipYAxis(QOX_PDFDraw draw, bool flip) {
  return Guard([&] { Drawer(draw).SetFlipYAxis(flip); });
}
QOX_Exception QOX_PDFDrawSetRotate(QOX_PDFDraw draw, uint32_t rotation) {
  // Only the two lowest bits count, so any number gives one of four rotations: 4 becomes 0 and 5
  // becomes 1, with no error.
  return Guard([&] { Drawer(draw).SetRotate(static_cast<PDF::PageRotate>(rotation & 3)); });
}

QOX_Exception QOX_PDFDrawSetPageTransparent(QOX_PDFDraw draw, bool transparent) {
  return Guard([&] { Drawer(draw).SetPageTransparent(transparent); });
}
QOX_Exception QOX_PDFDrawSetDefaultPageColor(QOX_PDFDraw draw, uint8_t r, uint8_t g, uint8_t b) {
  return Guard([&] { Drawer(draw).SetDefaultPageColor(r, g, b); });
}
QOX_Exception QOX_PDFDrawSetDrawAnnotations(QOX_PDFDraw draw, bool enable) {
  return Guard([&] { Options(draw).draw_annotations = enable; });
}
QOX_Exception QOX_PDFDrawSetHighlightFields(QOX_PDFDraw draw, bool highlight) {
  return Guard([&] { Options(draw).highlight_fields = highlight; });
}
QOX_Exception QOX_PDFDrawSetDrawUIElements(QOX_PDFDraw draw, bool draw_ui_elements) {
  return Guard([&] { Options(draw).draw_ui_elements = draw_ui_elements; });
}
QOX_Exception QOX_PDFDrawSetPrintMode(QOX_PDFDraw draw, bool is_printing) {
  return Guard([&] { Options(draw).print_mode = is_printing; });
}
QOX_Exception QOX_PDFDrawSetOCGContext(QOX_PDFDraw draw, QOX_OCGContext context) {
  // Layers, overprint and the error callback go through helpers that take the rasterizer, not a
  // single option field.
  return Guard([&] { SetLayers(Drawer(draw).GetRasterizer(), context); });
}
QOX_Exception QOX_PDFDrawSetOverprint(QOX_PDFDraw draw, uint32_t mode) {
  return Guard([&] { SetOverprint(Drawer(draw).GetRasterizer(), mode); });
}
QOX_Exception QOX_PDFDrawSetAntiAliasing(QOX_PDFDraw draw, bool enable) {
  return Guard([&] { Options(draw).render.anti_aliasing = enable; });
}
QOX_Exception QOX_PDFDrawSetPathHinting(QOX_PDFDraw draw, bool enable) {
  return Guard([&] { Options(draw).render.path_hinting = enable; });
}
QOX_Exception QOX_PDFDrawSetThinLineAdjustment(QOX_PDFDraw draw, bool pixel_grid_fit, bool stroke_adjust) {
  // The two flags are handed over together because SetThinLines turns the pair into the render
  // options; smoothing below works the same way.
  return Guard([&] { SetThinLines(Options(draw).render, pixel_grid_fit, stroke_adjust); });
}
QOX_Exception QOX_PDFDrawSetThinLineScaling(QOX_PDFDraw draw, double scaling) {
  // The sign is dropped, so -0.5 has the same effect as 0.5.
  return Guard([&] { Options(draw).render.thin_line_scale = std::abs(scaling); });
}
QOX_Exception QOX_PDFDrawSetGamma(QOX_PDFDraw draw, double exponent) {
  // Taken as it is, unlike the line scale above: neither sign nor range is checked here.
  return Guard([&] { Options(draw).gamma = exponent; });
}
QOX_Exception QOX_PDFDrawSetImageSmoothing(QOX_PDFDraw draw, bool smoothing, bool high_quality) {
  return Guard([&] { SetSmoothing(Options(draw).render, smoothing, high_quality); });
}
QOX_Exception QOX_PDFDrawSetCaching(QOX_PDFDraw draw, bool enable) {
  return Guard([&] { Options(draw).render.caching = enable; });
}
QOX_Exception QOX_PDFDrawSetColorPostProcessMode(QOX_PDFDraw draw, uint32_t mode) {
  // Cast by number with no check, so the caller's mode numbers must be those of
  // PDF::ColorPostProcess::Mode.
  return Guard([&] { Options(draw).post_process.mode = static_cast<PDF::ColorPostProcess::Mode>(mode); });
}
QOX_Exception QOX_PDFDrawSetErrorReportProc(QOX_PDFDraw draw, QOX_ErrorReportProc report, void* data) {
  return Guard([&] { SetErrorReport(Drawer(draw).GetRasterizer(), report, data); });
}

QOX_Exception QOX_PDFDrawExport(QOX_PDFDraw draw, QOX_Page page, QOX_UString path, const char* format, QOX_Obj hints) {
  return Guard([&] { Drawer(draw).Export(ObjectOf(page), Text(path), format, ObjectOf(hints)); });
}
QOX_Exception QOX_PDFDrawExportStream(QOX_PDFDraw draw, QOX_Page page, QOX_Filter stream, const char* format,
                                      QOX_Obj hints) {
  return Guard([&] {
    // The writer lives only for this call and is gone before Guard returns. The stream is
    // unwrapped, not taken, so it remains the caller's to release.
    Filters::FilterWriter out(Unwrap<Filters::Filter>(stream));
    Drawer(draw).ExportStream(ObjectOf(page), out, format, ObjectOf(hints));
  });
}
QOX_Exception QOX_PDFDrawGetBitmap(QOX_PDFDraw draw, QOX_Page page, uint32_t* width, uint32_t* height, uint32_t* stride,
                                   double* dpi, uint32_t pixel_format, bool demultiply, const uint8_t** result) {
  return Guard([&] {
    // Drawing comes first and may throw, so the five outputs are written together or not at all.
    // The pixels are not copied here: result receives a bare pointer, with no handle for the
    // caller to release. Rows start stride bytes apart, so row 2 begins at 2 * stride, which need
    // not equal twice the width in bytes.
    const PDFDraw::Bitmap bitmap = Drawer(draw).GetBitmap(ObjectOf(page), pixel_format, demultiply, false);
    *width = bitmap.width;
    *height = bitmap.height;
    *stride = bitmap.stride;
    *dpi = bitmap.dpi;
    *result = bitmap.data;
  });
}
QOX_Exception QOX_PDFDrawGetSeparationBitmaps(QOX_PDFDraw draw, QOX_Page page, QOX_Vector* result) {
  // The separations come as one vector under its own handle, in contrast to the bare pixel pointer
  // above.
  return Guard([&] { *result = NewVector(Drawer(draw).GetSeparations(ObjectOf(page))); });
}

// Does nothing and reports success.
QOX_Exception QOX_Collect23(void) { return nullptr; }
