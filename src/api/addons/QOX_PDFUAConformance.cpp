/*
 * Converts the PDF at one path into an accessible PDF at another, as an options record directs.
 * The conformance handle is an empty object that the conversion ignores, so one handle can serve
 * many conversions.
 */
#include "lumosa/QOX_PDFUAConformance.h"

#include "addons/extract/AccessiblePdf.h"
#include "api/frame/Frame.h"
#include "api/frame/OptionRecord.h"

using namespace qox;
using namespace qox::api;

struct QOX_PDFUAConformanceBody {};  // conversions leave nothing behind

QOX_Exception QOX_PDFUAConformanceCreate(QOX_PDFUAConformance* result) {
  return Guard([&] { *result = new QOX_PDFUAConformanceBody; });
}
QOX_Exception QOX_PDFUAConformanceDestroy(QOX_PDFUAConformance conformance) {
  // Deleting null does nothing, so a null handle may be destroyed.
  return Guard([&] { delete conformance; });
}
QOX_Exception QOX_PDFUAConformanceAutoConvert(QOX_PDFUAConformance /*conformance*/, QOX_UString path, QOX_UString to,
                                              const QOX_OptionBase* options) {
  return Guard([&] { PDF::WriteAccessiblePdf(Text(path), Text(to), *ReadOptions(options)); });
}
