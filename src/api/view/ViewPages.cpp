// Which pages a viewer shows, and where they lie.
#include "api/draw/RasterizerOptions.h"
#include "api/values/Matrix.h"
#include "api/values/RectHandle.h"
#include "api/view/Viewer.h"

using namespace qox;
using namespace qox::api;
using View::Arrangement;
using View::Viewport;

namespace {

int32_t ToInt(uint32_t value) { return static_cast<int32_t>(value); }

// A point that is given, and written back as it is in another space
using Convert = Point (Viewport::*)(Point, int64_t) const;
void ConvertPoint(QOX_PDFView view, Convert convert, double* x, double* y, int64_t page) {
  const Point point = (Viewer(view).GetViewport().*convert)({*x, *y}, page);
  *x = point.x;
  *y = point.y;
}

}  // namespace

QOX_Exception QOX_PDFViewCreate(QOX_PDFView* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_PDFView>(new View::View); });
}
QOX_Exception QOX_PDFViewDestroy(QOX_PDFView view) {
  return Guard([&] { Take<View::View>(view); });
}
QOX_Exception QOX_PDFViewSetDoc(QOX_PDFView view, QOX_PDFDoc doc) {
  return Guard([&] { Viewer(view).SetDoc(RefPtr<SDF::Document>(&Unwrap<SDF::Document>(doc))); });
}
QOX_Exception QOX_PDFViewCloseDoc(QOX_PDFView view) {
  return Guard([&] { Viewer(view).CloseDoc(); });
}
QOX_Exception QOX_PDFViewGetDoc(QOX_PDFView view, QOX_PDFDoc* result) {
  return Guard([&] { *result = Lend(Viewer(view).GetDoc()); });
}
QOX_Exception QOX_PDFViewDocLock(QOX_PDFView view, bool cancel_threads) {
  return Guard([&] { Viewer(view).LockDoc(cancel_threads); });
}
QOX_Exception QOX_PDFViewDocUnlock(QOX_PDFView view) {
  return Guard([&] { Viewer(view).UnlockDoc(); });
}
QOX_Exception QOX_PDFViewDocTryLock(QOX_PDFView view, int32_t milliseconds, bool* result) {
  return Guard([&] { *result = Viewer(view).TryLockDoc(milliseconds); });
}
QOX_Exception QOX_PDFViewDocLockRead(QOX_PDFView view) {
  return Guard([&] { Viewer(view).LockDocToRead(); });
}
QOX_Exception QOX_PDFViewDocUnlockRead(QOX_PDFView view) {
  return Guard([&] { Viewer(view).UnlockDocToRead(); });
}
QOX_Exception QOX_PDFViewDocTryLockRead(QOX_PDFView view, int32_t milliseconds, bool* result) {
  return Guard([&] { *result = Viewer(view).TryLockDocToRead(milliseconds); });
}

QOX_Exception QOX_PDFViewSetPagePresentationMode(QOX_PDFView view, int32_t mode) {
  return Guard(
      [&] { Viewer(view).ChangeArrangement([&](Arrangement& how) { how.mode = static_cast<uint32_t>(mode); }); });
}
QOX_Exception QOX_PDFViewGetPagePresentationMode(QOX_PDFView view, int32_t* result) {
  return Guard([&] { *result = ToInt(Viewer(view).GetViewport().Layout().How().mode); });
}
QOX_Exception QOX_PDFViewSetPageViewMode(QOX_PDFView view, int32_t mode) {
  return Guard([&] { Viewer(view).SetFit(static_cast<uint32_t>(mode)); });
}
QOX_Exception QOX_PDFViewGetPageViewMode(QOX_PDFView view, int32_t* result) {
  return Guard([&] { *result = ToInt(Viewer(view).GetViewport().Fit()); });
}
QOX_Exception QOX_PDFViewSetPageRefViewMode(QOX_PDFView view, int32_t mode) {
  return Guard([&] { Viewer(view).SetReferenceFit(static_cast<uint32_t>(mode)); });
}
QOX_Exception QOX_PDFViewGetPageRefViewMode(QOX_PDFView view, int32_t* result) {
  return Guard([&] { *result = ToInt(Viewer(view).GetViewport().ReferenceFit().value_or(View::e_zoom)); });
}
QOX_Exception QOX_PDFViewSetHorizontalAlign(QOX_PDFView view, int32_t align) {
  return Guard([&] { Viewer(view).ChangeArrangement([&](Arrangement& how) { how.horizontal_align = align; }); });
}
QOX_Exception QOX_PDFViewSetVerticalAlign(QOX_PDFView view, int32_t align) {
  return Guard([&] { Viewer(view).ChangeArrangement([&](Arrangement& how) { how.vertical_align = align; }); });
}
QOX_Exception QOX_PDFViewSetPageSpacing(QOX_PDFView view, int32_t horizontal_col_space, int32_t vertical_col_space,
                                        int32_t horizontal_pad, int32_t vertical_pad) {
  return Guard([&] {
    Viewer(view).ChangeArrangement([&](Arrangement& how) {
      how.column_space = horizontal_col_space;
      how.row_space = vertical_col_space;
      how.horizontal_pad = horizontal_pad;
      how.vertical_pad = vertical_pad;
    });
  });
}
QOX_Exception QOX_PDFViewSetRightToLeftLanguage(QOX_PDFView view, bool right_to_left) {
  return Guard([&] { Viewer(view).SetRightToLeft(right_to_left); });
}
QOX_Exception QOX_PDFViewGetRightToLeftLanguage(QOX_PDFView view, bool* result) {
  return Guard([&] { *result = Viewer(view).GetViewport().Layout().How().right_to_left; });
}
QOX_Exception QOX_PDFViewSetPageBox(QOX_PDFView view, int32_t box) {
  return Guard([&] { Viewer(view).SetPageBox(static_cast<uint32_t>(box)); });
}
QOX_Exception QOX_PDFViewGetPageBox(QOX_PDFView view, int32_t* result) {
  return Guard([&] { *result = ToInt(Viewer(view).GetPageBox()); });
}

QOX_Exception QOX_PDFViewGetCurrentPage(QOX_PDFView view, int32_t* result) {
  return Guard([&] { *result = ToInt(Viewer(view).GetViewport().CurrentPage()); });
}
QOX_Exception QOX_PDFViewGetPageCount(QOX_PDFView view, int32_t* result) {
  return Guard([&] { *result = ToInt(Viewer(view).GetViewport().Shape().NumPages()); });
}
QOX_Exception QOX_PDFViewGetVisiblePageCount(QOX_PDFView view, int32_t* result) {
  return Guard([&] { *result = ToInt(Viewer(view).CountVisiblePages()); });
}
QOX_Exception QOX_PDFViewGetVisiblePage(QOX_PDFView view, int32_t index, int32_t* result) {
  return Guard([&] { *result = ToInt(Viewer(view).GetVisiblePage(index)); });
}
QOX_Exception QOX_PDFViewGotoFirstPage(QOX_PDFView view, bool* result) {
  return Guard([&] { *result = Viewer(view).SetCurrentPage(1); });
}
QOX_Exception QOX_PDFViewGotoLastPage(QOX_PDFView view, bool* result) {
  return Guard([&] { *result = Viewer(view).SetCurrentPage(Viewer(view).GetViewport().Shape().NumPages()); });
}
QOX_Exception QOX_PDFViewGotoNextPage(QOX_PDFView view, bool* result) {
  return Guard([&] { *result = Viewer(view).GoToNextPage(1); });
}
QOX_Exception QOX_PDFViewGotoPreviousPage(QOX_PDFView view, bool* result) {
  return Guard([&] { *result = Viewer(view).GoToNextPage(-1); });
}
QOX_Exception QOX_PDFViewSetCurrentPage(QOX_PDFView view, int32_t page, bool* result) {
  return Guard([&] { *result = Viewer(view).SetCurrentPage(page); });
}
QOX_Exception QOX_PDFViewShowRect(QOX_PDFView view, int32_t page, const QOX_Rect* rect, bool* result) {
  return Guard([&] { *result = Viewer(view).ShowRect(page, Value(rect)); });
}
QOX_Exception QOX_PDFViewGetZoom(QOX_PDFView view, double* result) {
  return Guard([&] { *result = Viewer(view).GetViewport().Layout().Zoom(); });
}
QOX_Exception QOX_PDFViewSetZoom(QOX_PDFView view, double zoom, bool* result) {
  return Guard([&] {
    const Viewport port = Viewer(view).GetViewport();
    *result = Viewer(view).ZoomAt(port.Width() / 2, port.Height() / 2, zoom);
  });
}
QOX_Exception QOX_PDFViewSetZoomOnPoint(QOX_PDFView view, int32_t x, int32_t y, double zoom, bool* result) {
  return Guard([&] { *result = Viewer(view).ZoomAt(x, y, zoom); });
}
QOX_Exception QOX_PDFViewRotateClockwise(QOX_PDFView view) {
  return Guard([&] { Viewer(view).Rotate(1); });
}
QOX_Exception QOX_PDFViewRotateCounterClockwise(QOX_PDFView view) {
  return Guard([&] { Viewer(view).Rotate(-1); });
}
QOX_Exception QOX_PDFViewGetRotation(QOX_PDFView view, int32_t* result) {
  return Guard([&] { *result = Viewer(view).GetViewport().Layout().How().quarter_turns; });
}

QOX_Exception QOX_PDFViewGetPageNumberFromScreenPt(QOX_PDFView view, double x, double y, int32_t* result) {
  return Guard([&] {
    const Viewport port = Viewer(view).GetViewport();
    const View::PlacedPage* const page = port.FindPageAt({x, y});
    *result = page ? ToInt(page->page.number) : -1;
  });
}
QOX_Exception QOX_PDFViewConvScreenPtToCanvasPt(QOX_PDFView view, double* x, double* y) {
  return Guard([&] { ConvertPoint(view, &Viewport::ScreenToCanvas, x, y, 0); });
}
QOX_Exception QOX_PDFViewConvCanvasPtToScreenPt(QOX_PDFView view, double* x, double* y) {
  return Guard([&] { ConvertPoint(view, &Viewport::CanvasToScreen, x, y, 0); });
}
QOX_Exception QOX_PDFViewConvCanvasPtToPagePt(QOX_PDFView view, double* x, double* y, int32_t page) {
  return Guard([&] { ConvertPoint(view, &Viewport::CanvasToPage, x, y, page); });
}
QOX_Exception QOX_PDFViewConvPagePtToCanvasPt(QOX_PDFView view, double* x, double* y, int32_t page) {
  return Guard([&] { ConvertPoint(view, &Viewport::PageToCanvas, x, y, page); });
}
QOX_Exception QOX_PDFViewConvScreenPtToPagePt(QOX_PDFView view, double* x, double* y, int32_t page) {
  return Guard([&] { ConvertPoint(view, &Viewport::ScreenToPage, x, y, page); });
}
QOX_Exception QOX_PDFViewConvPagePtToScreenPt(QOX_PDFView view, double* x, double* y, int32_t page) {
  return Guard([&] { ConvertPoint(view, &Viewport::PageToScreen, x, y, page); });
}
QOX_Exception QOX_PDFViewGetDeviceTransform(QOX_PDFView view, int32_t page, QOX_Matrix2D* result) {
  return Guard([&] { *result = FromMatrix(Viewer(view).GetViewport().GetPageMatrix(page)); });
}
QOX_Exception QOX_SetDevicePixelDensity(QOX_PDFView view, double density, double scale) {
  return Guard([&] { Viewer(view).SetDevicePixelDensity(density, scale); });
}

QOX_Exception QOX_PDFViewOnSize(QOX_PDFView view, int32_t width, int32_t height) {
  return Guard([&] { Viewer(view).OnSize(width, height); });
}
QOX_Exception QOX_PDFViewOnScroll(QOX_PDFView view, int32_t delta_x, int32_t delta_y) {
  return Guard([&] { Viewer(view).OnScroll(delta_x, delta_y); });
}
QOX_Exception QOX_PDFViewGetCanvasWidth(QOX_PDFView view, double* result) {
  return Guard([&] { *result = static_cast<double>(Viewer(view).GetViewport().Layout().Width()); });
}
QOX_Exception QOX_PDFViewGetCanvasHeight(QOX_PDFView view, double* result) {
  return Guard([&] { *result = static_cast<double>(Viewer(view).GetViewport().Layout().Height()); });
}
QOX_Exception QOX_PDFViewGetHScrollPos(QOX_PDFView view, double* result) {
  return Guard([&] { *result = Viewer(view).GetViewport().PixelX(); });
}
QOX_Exception QOX_PDFViewGetVScrollPos(QOX_PDFView view, double* result) {
  return Guard([&] { *result = Viewer(view).GetViewport().PixelY(); });
}
QOX_Exception QOX_PDFViewSetHScrollPos(QOX_PDFView view, double position) {
  return Guard([&] { Viewer(view).ScrollTo(position, std::nullopt); });
}
QOX_Exception QOX_PDFViewSetVScrollPos(QOX_PDFView view, double position) {
  return Guard([&] { Viewer(view).ScrollTo(std::nullopt, position); });
}
QOX_Exception QOX_PDFViewUpdatePageLayout(QOX_PDFView view) {
  return Guard([&] { Viewer(view).UpdatePageLayout(); });
}
