/*
 * Fills an office template with JSON data and delivers the result as a PDF document, an office
 * file at a path, or office output through a filter. The JSON is converted from the caller's text
 * to UTF-8 on the way in; status, error text and warnings are then asked of the same handle.
 * Handles are counted references: CopyCtor adds one, Assign swaps one for another, and Destroy
 * drops one.
 */
#include "lumosa/QOX_TemplateDocument.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "convert/office/TemplateDocument.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::TemplateDocument;

namespace {

TemplateDocument& Get(QOX_TemplateDocument handle) { return Unwrap<TemplateDocument>(handle); }
TemplateDocument* ToObject(QOX_TemplateDocument handle) { return reinterpret_cast<TemplateDocument*>(handle); }
QOX_TemplateDocument ToHandle(RefPtr<TemplateDocument> document) {
  return reinterpret_cast<QOX_TemplateDocument>(document.release());
}
QOX_UString NewText(StringRef utf8) { return NewHandle(UString(utf8)); }

}  // namespace

QOX_Exception QOX_TemplateDocumentFillTemplateJson(QOX_TemplateDocument document, QOX_UString json,
                                                   QOX_PDFDoc* result) {
  // Fill's result is a temporary, so NewHandle has to take its handle within this same statement.
  return Guard([&] { *result = NewHandle(Get(document).Fill(Text(json).ConvertToUtf8()).GetHandle()); });
}
QOX_Exception QOX_TemplateDocumentFillTemplateJsonToOffice(QOX_TemplateDocument document, QOX_UString json,
                                                           QOX_UString path) {
  return Guard([&] { Get(document).FillToOffice(Text(json).ConvertToUtf8(), Text(path)); });
}
QOX_Exception QOX_TemplateDocumentFillTemplateJsonToOfficeWithFilter(QOX_TemplateDocument document, QOX_UString json,
                                                                     QOX_Filter output) {
  return Guard([&] { Get(document).FillToOffice(Text(json).ConvertToUtf8(), Unwrap<Filters::Filter>(output)); });
}
QOX_Exception QOX_TemplateDocumentGetTemplateKeysJson(QOX_TemplateDocument document, QOX_UString* result) {
  return Guard([&] { *result = NewText(Get(document).DescribeKeys()); });
}

QOX_Exception QOX_TemplateDocumentGetConversionStatus(QOX_TemplateDocument document, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Get(document).GetStatus()); });
}
QOX_Exception QOX_TemplateDocumentGetErrorString(QOX_TemplateDocument document, QOX_UString* result) {
  return Guard([&] { *result = NewText(Get(document).GetError()); });
}
QOX_Exception QOX_TemplateDocumentGetNumWarnings(QOX_TemplateDocument document, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Get(document).GetWarnings().size()); });
}
QOX_Exception QOX_TemplateDocumentGetWarningString(QOX_TemplateDocument document, int32_t index, QOX_UString* result) {
  return Guard([&] {
    const std::vector<std::string> warnings = Get(document).GetWarnings();
    // Index -1 asks for DescribeRun's text instead of a warning. The cast below folds the
    // remaining negative indexes into the range check: -2 becomes 4294967294, which is past the
    // end and gives empty text, just as index 3 does with 3 warnings.
    if (index == -1) return void(*result = NewText(Get(document).DescribeRun()));
    *result = NewText(static_cast<uint32_t>(index) < warnings.size() ? warnings[index] : std::string());
  });
}

QOX_Exception QOX_TemplateDocumentCancelConversion(QOX_TemplateDocument document) {
  return Guard([&] { Get(document).Cancel(); });
}
QOX_Exception QOX_TemplateDocumentIsCancelled(QOX_TemplateDocument document, bool* result) {
  return Guard([&] { *result = Get(document).IsCancelled(); });
}

QOX_Exception QOX_TemplateDocumentCopyCtor(QOX_TemplateDocument document, QOX_TemplateDocument* result) {
  // Both handles lead to the same document object; each owns one reference and needs its own
  // Destroy.
  return Guard([&] { *result = ToHandle(RefPtr(ToObject(document))); });
}
QOX_Exception QOX_TemplateDocumentAssign(QOX_TemplateDocument from, QOX_TemplateDocument* to) {
  return Guard([&] {
    // Taken before the old reference is dropped, so assigning a handle to itself cannot free the
    // object halfway.
    RefPtr added(ToObject(from));
    // The exchange puts the new handle in *to and returns the old one, whose reference Adopt takes
    // over without counting it again and reset drops. Since *to is read here, it must be
    // initialised before the call.
    RefPtr<TemplateDocument>::Adopt(ToObject(std::exchange(*to, ToHandle(std::move(added))))).reset();
  });
}
QOX_Exception QOX_TemplateDocumentDestroy(QOX_TemplateDocument document) {
  return Guard([&] { RefPtr<TemplateDocument>::Adopt(ToObject(document)).reset(); });
}
