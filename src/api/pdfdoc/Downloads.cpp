// How much of a document has arrived.
#include "api/pdfdoc/Doc.h"
#include "viewer/download/Downloader.h"

using namespace qox;
using namespace qox::api;

namespace {

// Finds the downloader that belongs to the document, or raises an error if there is none. Both
// byte counts go through here, so neither can return a number for a document that was not
// downloaded.
View::Downloader& DownloaderOf(QOX_PDFDoc doc) {
  const auto downloader = View::Downloader::Find(Doc(doc).GetDocument());
  QOX_REQUIRE_AS("m_downloader", downloader,
                 "This method cannot be called when the file is not downloaded from a remote location. Use "
                 "doc.HasDownloader to determine this before calling this method.");
  return *downloader;  // which the document keeps
}

}  // namespace

// Looks the downloader up without requiring it, so it can be asked of any document before the two
// calls below.
QOX_Exception QOX_PDFDocHasDownloader(QOX_PDFDoc doc, bool* result) {
  return Guard([&] { *result = View::Downloader::Find(Doc(doc).GetDocument()) != nullptr; });
}
QOX_Exception QOX_PDFDocGetDownloadedByteCount(QOX_PDFDoc doc, uint64_t* result) {
  return Guard([&] { *result = DownloaderOf(doc).CountBytes(); });
}
QOX_Exception QOX_PDFDocGetTotalRemoteByteCount(QOX_PDFDoc doc, uint64_t* result) {
  return Guard([&] { *result = DownloaderOf(doc).GetFileSize(); });
}
