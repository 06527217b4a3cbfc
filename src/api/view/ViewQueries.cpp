// What lies under the pointer in a viewer.
#include "api/frame/PolyVector.h"
#include "api/values/RectHandle.h"
#include "api/view/Viewer.h"
#include "base/core/Rounding.h"

using namespace qox;
using namespace qox::api;

namespace {

QOX_Vector LendAll(const std::vector<SDF::Obj*>& annots) {
  std::vector<QOX_Annot> handles;
  for (const SDF::Obj* annot : annots) handles.push_back(Lend(annot));
  return NewHandle(std::make_unique<PolyVectorBase<QOX_Annot>>(std::move(handles)));
}

}  // namespace

QOX_Exception QOX_PDFViewGetAnnotationAt(QOX_PDFView view, int32_t x, int32_t y, double distance_threshold,
                                         double minimum_line_weight, QOX_Annot* result) {
  return Guard([&] {
    const Point point{double(x), double(y)};
    *result = Lend(Viewer(view).FindAnnotAt(point, distance_threshold, minimum_line_weight));
  });
}
QOX_Exception QOX_PDFViewGetAnnotationListAt(QOX_PDFView view, int32_t x1, int32_t y1, int32_t x2, int32_t y2,
                                             QOX_Vector* result) {
  return Guard([&] {
    const Point from{double(x1), double(y1)}, to{double(x2), double(y2)};
    *result = LendAll(Viewer(view).FindAnnotsAlong(from, to));
  });
}
QOX_Exception QOX_PDFViewGetAnnotationsOnPage(QOX_PDFView view, int32_t page, QOX_Vector* result) {
  return Guard([&] { *result = LendAll(Viewer(view).GetAnnots(static_cast<uint32_t>(std::max(page, 0)))); });
}
QOX_Exception QOX_PDFViewGetScreenRectForAnnot(QOX_PDFView view, QOX_Annot annot, int32_t page, QOX_Rect* result) {
  return Guard([&] {
    const Rect place = Viewer(view).GetScreenRect(PDF::Annot(&Unwrap<SDF::Obj>(annot)), page);
    *result = {place.x1, place.y1, place.x2, place.y2, nullptr};
  });
}
QOX_Exception QOX_PDFViewUpdate3(QOX_PDFView view, QOX_Annot annot, int32_t page) {
  return Guard([&] { Viewer(view).UpdateAnnot(PDF::Annot(&Unwrap<SDF::Obj>(annot)), page); });
}

QOX_Exception QOX_PDFViewPrepareAnnotsForMouse(QOX_PDFView view, int32_t page, double distance, double line_width) {
  return Guard([&] { Viewer(view).PrepareAnnots(static_cast<uint32_t>(std::max(page, 0)), distance, line_width); });
}
QOX_Exception QOX_PDFViewWereAnnotsForMousePrepared(QOX_PDFView view, int32_t page, bool* result) {
  return Guard([&] { *result = Viewer(view).WereAnnotsPrepared(static_cast<uint32_t>(page)); });
}
QOX_Exception QOX_PDFViewGetAnnotTypeUnder(QOX_PDFView view, double x, double y, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Viewer(view).FindPreparedAnnot({x, y})); });
}
QOX_Exception QOX_PDFViewPrepareWords(QOX_PDFView view, int32_t page) {
  return Guard([&] { Viewer(view).PrepareWords(static_cast<uint32_t>(std::max(page, 0))); });
}
QOX_Exception QOX_PDFViewWereWordsPrepared(QOX_PDFView view, int32_t page, bool* result) {
  return Guard([&] { *result = Viewer(view).WereWordsPrepared(static_cast<uint32_t>(page)); });
}
QOX_Exception QOX_PDFViewIsThereTextInRect(QOX_PDFView view, double x1, double y1, double x2, double y2, bool* result) {
  return Guard([&] { *result = Viewer(view).HasTextIn({x1, y1, x2, y2}); });
}
QOX_Exception QOX_PDFViewSnapToNearestInDoc(QOX_PDFView view, double* x, double* y) {
  return Guard([&] {
    const Point snapped = Viewer(view).SnapToNearest({double(NearestInt32(*x)), double(NearestInt32(*y))});
    *x = snapped.x;
    *y = snapped.y;
  });
}
QOX_Exception QOX_PDFViewSetSnappingMode(QOX_PDFView view, uint32_t mode) {
  return Guard([&] { Viewer(view).SetSnapping(mode); });
}

QOX_Exception QOX_PDFViewSetUrlExtraction(QOX_PDFView view, bool enabled) {
  return Guard([&] { Viewer(view).EnableLinks(enabled); });
}
QOX_Exception QOX_PDFViewGetLinkAt(QOX_PDFView view, int32_t x, int32_t y, QOX_Rect* rect, QOX_UString* url) {
  return Guard([&] {
    const auto link = Viewer(view).FindLinkAt({double(x), double(y)}).value_or(PDF::Text::WebLink());
    Text(Unwrap<QOX_UString>(url)) = UString(link.address);
    *rect = {link.area.x1, link.area.y1, link.area.x2, link.area.y2, nullptr};
  });
}
QOX_Exception QOX_PDFViewSmartZoomOnPoint(QOX_PDFView view, int32_t x, int32_t y, bool* result) {
  return Guard([&] { *result = Viewer(view).ShowParagraphAt({double(x), double(y)}); });
}
