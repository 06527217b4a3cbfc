// What is known of a document on its way. Every document so far is read from a source that has all of it.
#include "api/pdfdoc/Doc.h"

using namespace qox;
using namespace qox::api;

namespace {

[[noreturn]] void FailForWholeDocument() {
  QOX_FAIL(
      "This method cannot be called when the file is not downloaded from a remote location. Use doc.HasDownloader to "
      "determine this before calling this method.");
}

}  // namespace

QOX_Exception QOX_PDFDocHasDownloader(QOX_PDFDoc doc, bool* result) {
  return Guard([&] {
    Doc(doc);
    *result = false;
  });
}
QOX_Exception QOX_PDFDocGetDownloadedByteCount(QOX_PDFDoc doc, uint64_t*) {
  return Guard([&] {
    Doc(doc);
    FailForWholeDocument();
  });
}
QOX_Exception QOX_PDFDocGetTotalRemoteByteCount(QOX_PDFDoc doc, uint64_t*) {
  return Guard([&] {
    Doc(doc);
    FailForWholeDocument();
  });
}
