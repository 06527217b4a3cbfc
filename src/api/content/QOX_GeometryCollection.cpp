#include "lumosa/QOX_GeometryCollection.h"

#include "api/frame/OptionRecord.h"
#include "api/pdfdoc/Doc.h"
#include "pdf/content/GeometryCollection.h"

using namespace qox;
using namespace qox::api;
using PDF::GeometryCollection;

namespace {

const GeometryCollection& Collection(QOX_GeometryCollection handle) { return Unwrap<GeometryCollection>(handle); }

}  // namespace

QOX_Exception QOX_PDFDocGetGeometryCollectionForPage(QOX_PDFDoc doc, uint32_t page_number,
                                                     QOX_GeometryCollection* result) {
  return QOX_PDFDocGetGeometryCollectionForPageWithOptions(doc, page_number, nullptr, result);
}
QOX_Exception QOX_PDFDocGetGeometryCollectionForPageWithOptions(QOX_PDFDoc doc, uint32_t page_number,
                                                                const QOX_OptionBase* options,
                                                                QOX_GeometryCollection* result) {
  return Guard([&] {
    const PDF::Page page = Doc(doc).GetPage(page_number);
    const auto settings = ReadOptions(options);
    const OptionValue limit = settings->Get("ShapeLimit");
    auto collection = MakeRef<GeometryCollection>(page, limit.IsNone() ? UINT32_MAX : limit.GetUInt());
    *result = reinterpret_cast<QOX_GeometryCollection>(collection.release());
  });
}
QOX_Exception QOX_GeometryCollectionDestroy(QOX_GeometryCollection collection) {
  return Guard([&] { RefPtr<GeometryCollection>::Adopt(reinterpret_cast<GeometryCollection*>(collection)).reset(); });
}

QOX_Exception QOX_GeometryCollectionSnapToNearest(QOX_GeometryCollection collection, double x, double y, uint32_t mode,
                                                  QOX_Point* result) {
  return Guard([&] {
    const Point found = Collection(collection).SnapToNearest({x, y}, mode);
    *result = {found.x, found.y};
  });
}
QOX_Exception QOX_GeometryCollectionSnapToNearestPixel(QOX_GeometryCollection collection, double x, double y,
                                                       double dpi, uint32_t mode, QOX_Point* result) {
  return Guard([&] {
    const Point found = Collection(collection).SnapToNearestPixel({x, y}, dpi, mode);
    *result = {found.x, found.y};
  });
}
