/*
 * Drives a document conversion through a counted handle. The object converts in one go or page by
 * page, and its status, progress, warnings and error text are read from the same handle. Get
 * borrows the object for the length of one call, while ToObject and ToHandle carry raw references
 * in and out for copying, assigning and destroying. Results are written inside Guard, so a getter
 * that throws leaves its output as it was.
 */
#include "lumosa/QOX_DocumentConversion.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/SameValues.h"
#include "convert/flow/DocumentConversion.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::DocumentConversion;

// Statuses cross the interface as plain numbers by cast, so the build stops if the public and
// internal values for a failed conversion drift apart.
static_assert(SameValues({QOX_ConversionFailed}, {PDF::ConversionStatus::failed}));

namespace {

DocumentConversion& Get(QOX_DocumentConversion handle) { return Unwrap<DocumentConversion>(handle); }
DocumentConversion* ToObject(QOX_DocumentConversion handle) { return reinterpret_cast<DocumentConversion*>(handle); }
// Gives up the smart pointer's reference without dropping it. The returned handle now owns that
// reference, which must end in Destroy or be replaced through Assign.
QOX_DocumentConversion ToHandle(RefPtr<DocumentConversion> conversion) {
  return reinterpret_cast<QOX_DocumentConversion>(conversion.release());
}
QOX_UString NewText(StringRef utf8) { return NewHandle(UString(utf8)); }

}  // namespace

QOX_Exception QOX_DocumentConversionTryConvert(QOX_DocumentConversion conversion, uint32_t* status) {
  return Guard([&] { *status = static_cast<uint32_t>(Get(conversion).TryConvert()); });
}
QOX_Exception QOX_DocumentConversionConvert(QOX_DocumentConversion conversion) {
  return Guard([&] { Get(conversion).Convert(); });
}
QOX_Exception QOX_DocumentConversionConvertNextPage(QOX_DocumentConversion conversion) {
  return Guard([&] { Get(conversion).ConvertNextPage(); });
}
QOX_Exception QOX_DocumentConversionCancelConversion(QOX_DocumentConversion conversion) {
  return Guard([&] { Get(conversion).Cancel(); });
}

QOX_Exception QOX_DocumentConversionGetDoc(QOX_DocumentConversion conversion, QOX_PDFDoc* result) {
  return Guard([&] { *result = NewHandle(Get(conversion).GetDoc().GetHandle()); });
}

QOX_Exception QOX_DocumentConversionGetConversionStatus(QOX_DocumentConversion conversion, uint32_t* result) {
  return Guard([&] { *result = static_cast<uint32_t>(Get(conversion).GetStatus()); });
}
QOX_Exception QOX_DocumentConversionIsCancelled(QOX_DocumentConversion conversion, bool* result) {
  return Guard([&] { *result = Get(conversion).IsCancelled(); });
}
QOX_Exception QOX_DocumentConversionHasProgressTracking(QOX_DocumentConversion conversion, bool* result) {
  return Guard([&] { *result = Get(conversion).TracksProgress(); });
}
QOX_Exception QOX_DocumentConversionGetProgress(QOX_DocumentConversion conversion, double* result) {
  return Guard([&] { *result = Get(conversion).GetProgress(); });
}
QOX_Exception QOX_DocumentConversionGetProgressLabel(QOX_DocumentConversion conversion, QOX_UString* result) {
  return Guard([&] { *result = NewText(Get(conversion).GetProgressLabel()); });
}
QOX_Exception QOX_DocumentConversionGetNumConvertedPages(QOX_DocumentConversion conversion, uint32_t* result) {
  return Guard([&] { *result = Get(conversion).GetPageCount(); });
}
QOX_Exception QOX_DocumentConversionGetErrorString(QOX_DocumentConversion conversion, QOX_UString* result) {
  return Guard([&] { *result = NewText(Get(conversion).GetError()); });
}
QOX_Exception QOX_DocumentConversionGetNumWarnings(QOX_DocumentConversion conversion, uint32_t* result) {
  return Guard([&] { *result = static_cast<uint32_t>(Get(conversion).GetWarnings().size()); });
}
QOX_Exception QOX_DocumentConversionGetWarningString(QOX_DocumentConversion conversion, uint32_t index,
                                                     QOX_UString* result) {
  return Guard([&] {
    const std::vector<std::string>& warnings = Get(conversion).GetWarnings();
    // The largest index is set aside as a request for DescribeRun's text instead of a warning. Any
    // other index past the end gives empty text: with 2 warnings, index 1 gives the second and
    // index 2 gives an empty string.
    if (index == UINT32_MAX) return void(*result = NewText(Get(conversion).DescribeRun()));
    *result = NewText(index < warnings.size() ? warnings[index] : std::string());
  });
}

QOX_Exception QOX_DocumentConversionGetCurrentExcelSheetName(QOX_DocumentConversion conversion, QOX_UString* result) {
  return Guard([&] { *result = NewText(Get(conversion).GetSheetName()); });
}
QOX_Exception QOX_DocumentConversionGetNextExcelSheetCellCount(QOX_DocumentConversion conversion, uint32_t* result) {
  return Guard([&] { *result = Get(conversion).CountNextCells(); });
}
QOX_Exception QOX_DocumentConversionSkipNextExcelSheet(QOX_DocumentConversion conversion) {
  return Guard([&] { Get(conversion).SkipNextSheet(); });
}

QOX_Exception QOX_DocumentConversionCopyCtor(QOX_DocumentConversion conversion, QOX_DocumentConversion* result) {
  // The copy is another reference to the same conversion, so a cancel made through one handle
  // shows through the other.
  return Guard([&] { *result = ToHandle(RefPtr(ToObject(conversion))); });
}
QOX_Exception QOX_DocumentConversionAssign(QOX_DocumentConversion from, QOX_DocumentConversion* to) {
  return Guard([&] {
    // The new reference is taken before the old one is dropped. With from equal to *to and a
    // single reference, the count goes 1, 2, 1 and the object survives; the other order would
    // reach 0 and free it.
    RefPtr added(ToObject(from));
    RefPtr<DocumentConversion>::Adopt(ToObject(std::exchange(*to, ToHandle(std::move(added))))).reset();
  });
}
QOX_Exception QOX_DocumentConversionDestroy(QOX_DocumentConversion conversion) {
  // Adopt takes over the handle's reference without adding one, so reset drops just the one the
  // handle owned.
  return Guard([&] { RefPtr<DocumentConversion>::Adopt(ToObject(conversion)).reset(); });
}
