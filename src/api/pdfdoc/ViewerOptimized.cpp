#include "render/draw/Thumbnails.h"

#include "api/pdfdoc/Doc.h"

using namespace qox;
using namespace qox::api;

namespace {

constexpr uint32_t kFlags = QOX_SDFDocSaveLinearized | QOX_SDFDocSaveRemoveUnused;
constexpr char kHeader[] = "%PDF-1.7";

QOX_Exception Prepare(QOX_PDFDoc doc, QOX_Obj options) {
  return Guard([&] { ApplyViewerOptimizations(Doc(doc), PDF::ViewerOptimizedOptions(ObjectOf(options))); });
}

}  // namespace

QOX_Exception QOX_PDFDocSaveViewerOptimized(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  const QOX_Exception error = Prepare(doc, options);
  return error ? error : QOX_SDFDocSave(doc, path, kFlags, nullptr, kHeader);
}
QOX_Exception QOX_PDFDocSaveViewerOptimizedBuffer(QOX_PDFDoc doc, const uint8_t** data, uint64_t* size,
                                                  QOX_Obj options) {
  const QOX_Exception error = Prepare(doc, options);
  return error ? error : QOX_SDFDocSaveMemory(doc, data, size, kFlags, nullptr, kHeader);
}
QOX_Exception QOX_PDFDocGenerateThumbnails(QOX_PDFDoc doc, uint32_t size) {
  return Guard([&] { GenerateThumbnails(Doc(doc), size); });
}
