// A document that becomes readable gets new looks for its form, if its file asks for them.
#include "api/pdfdoc/Doc.h"
#include "forms/fields/FormRefresh.h"

using namespace qox;
using namespace qox::api;

namespace {

QOX_Exception FinishOpening(QOX_PDFDoc doc, QOX_Exception error, const bool* is_readable) {
  if (error || !*is_readable) return error;
  return Guard([&] { PDF::RefreshNeedAppearances(Doc(doc)); });
}

}  // namespace

QOX_Exception QOX_PDFDocInitSecurityHandler(QOX_PDFDoc doc, void* custom_data, bool* result) {
  return FinishOpening(doc, QOX_SDFDocInitSecurityHandler(doc, custom_data, result), result);
}
QOX_Exception QOX_PDFDocInitStdSecurityHandler(QOX_PDFDoc doc, const char* password, int32_t length, bool* result) {
  return FinishOpening(doc, QOX_SDFDocInitStdSecurityHandler(doc, password, length, result), result);
}
QOX_Exception QOX_PDFDocInitStdSecurityHandlerUString(QOX_PDFDoc doc, QOX_UString password, bool* result) {
  return FinishOpening(doc, QOX_SDFDocInitStdSecurityHandlerUString(doc, password, result), result);
}
QOX_Exception QOX_PDFDocInitStdSecurityHandlerBuffer(QOX_PDFDoc doc, const uint8_t* password, uint64_t size,
                                                     bool* result) {
  return FinishOpening(doc, QOX_SDFDocInitStdSecurityHandlerBuffer(doc, password, size, result), result);
}
