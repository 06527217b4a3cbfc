// Documents as office files: functions of QOX_Convert.h.
#include "api/frame/Filters.h"
#include "api/pdfdoc/Doc.h"
#include "convert/output/OfficeOutput.h"
#include "lumosa/QOX_Convert.h"

using namespace qox;
using namespace qox::api;
using PDF::OfficeTarget;

namespace {

QOX_Exception Write(QOX_PDFDoc doc, QOX_UString path, OfficeTarget target, QOX_Obj options) {
  return Guard([&] { PDF::ConvertToOffice(Doc(doc), Text(path), target, ObjectOf(options)); });
}
QOX_Exception WriteTo(QOX_PDFDoc doc, QOX_Filter to, OfficeTarget target, QOX_Obj options) {
  return Guard([&] {
    auto& filter = Unwrap<Filters::Filter>(to);
    QOX_REQUIRE_AS("!out_filter.IsInputFilter()", !filter.IsInputFilter(), "Output filter is not writable.");
    PDF::WriteOfficeFile(Doc(doc), filter, target, ObjectOf(options));
  });
}
QOX_Exception WriteFile(QOX_UString from, QOX_UString to, OfficeTarget target, QOX_Obj options) {
  return Guard([&] { PDF::ConvertToOffice(Text(from), Text(to), target, ObjectOf(options)); });
}

}  // namespace

QOX_Exception QOX_ConvertToWord(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Write(doc, path, OfficeTarget::word, options);
}
QOX_Exception QOX_ConvertToWordWithFilter(QOX_PDFDoc doc, QOX_Filter to, QOX_Obj options) {
  return WriteTo(doc, to, OfficeTarget::word, options);
}
QOX_Exception QOX_ConvertFileToWord(QOX_UString from, QOX_UString to, QOX_Obj options) {
  return WriteFile(from, to, OfficeTarget::word, options);
}

QOX_Exception QOX_ConvertToExcel(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Write(doc, path, OfficeTarget::excel, options);
}
QOX_Exception QOX_ConvertToExcelWithFilter(QOX_PDFDoc doc, QOX_Filter to, QOX_Obj options) {
  return WriteTo(doc, to, OfficeTarget::excel, options);
}
QOX_Exception QOX_ConvertFileToExcel(QOX_UString from, QOX_UString to, QOX_Obj options) {
  return WriteFile(from, to, OfficeTarget::excel, options);
}

QOX_Exception QOX_ConvertToPowerPoint(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Write(doc, path, OfficeTarget::powerpoint, options);
}
QOX_Exception QOX_ConvertToPowerPointWithFilter(QOX_PDFDoc doc, QOX_Filter to, QOX_Obj options) {
  return WriteTo(doc, to, OfficeTarget::powerpoint, options);
}
QOX_Exception QOX_ConvertFileToPowerPoint(QOX_UString from, QOX_UString to, QOX_Obj options) {
  return WriteFile(from, to, OfficeTarget::powerpoint, options);
}
