#include "lumosa/QOX_PDFDoc.h"

#include "api/frame/Frame.h"
#include "api/pdfdoc/PolyPageIterator.h"
#include "api/pdfdoc/Rect.h"
#include "pdf/doc/PDFDoc.h"

using namespace qox;
using namespace qox::api;
using PDF::PDFDoc;

namespace {

PDFDoc Doc(QOX_PDFDoc handle) { return PDFDoc(RefPtr<SDF::SDFDoc>(&Unwrap<SDF::SDFDoc>(handle))); }
QOX_PDFDoc NewHandle(const PDFDoc& doc) { return api::NewHandle(doc.GetHandle()); }
SDF::Obj* Object(QOX_Page page) { return reinterpret_cast<SDF::Obj*>(page); }

PDF::PageIterator& Position(QOX_Iterator iterator, const char* function) {
  auto* temp = dynamic_cast<PolyPageIterator*>(&Unwrap<PolyIterator>(iterator));
  if (!temp) Common::Throw("temp!=0", __LINE__, __FILE__, function, "Incorrect Iterator Type.");
  return temp->GetPosition();
}

const char* HeaderFor(uint32_t flags) { return flags & QOX_SDFDocSaveCompatible ? "%PDF-1.4" : "%PDF-1.7"; }

}  // namespace

QOX_Exception QOX_PDFDocCreate(QOX_PDFDoc* result) {
  return Guard([&] { *result = NewHandle(PDFDoc()); });
}
QOX_Exception QOX_PDFDocCreateFromUFilePath(QOX_UString path, QOX_PDFDoc* result) {
  return Guard([&] { *result = NewHandle(PDFDoc::CreateFromMappedFile(Text(path))); });
}
QOX_Exception QOX_PDFDocCreateFromFilePath(const char* path, QOX_PDFDoc* result) {
  return Guard([&] { *result = NewHandle(PDFDoc::CreateFromMappedFile(UString(StringRef(path)))); });
}
QOX_Exception QOX_PDFDocCreateFromFilter(QOX_Filter file, QOX_PDFDoc* result) {
  return Guard([&] { *result = NewHandle(PDFDoc::CreateFromFilter(Take<Filters::Filter>(file))); });
}
QOX_Exception QOX_PDFDocCreateFromBuffer(const uint8_t* data, uint64_t size, QOX_PDFDoc* result) {
  return Guard([&] {
    QOX_REQUIRE(data || size == 0, "The given data is null");
    *result = NewHandle(PDFDoc::CreateFromBuffer(data, size));
  });
}
QOX_Exception QOX_PDFDocCreateFromSDFDoc(QOX_SDFDoc doc, QOX_PDFDoc* result) {
  return Guard([&] { *result = NewHandle(Doc(doc)); });
}
QOX_Exception QOX_PDFDocCreateShallowCopy(QOX_PDFDoc doc, QOX_PDFDoc* result) {
  return QOX_SDFDocCreateShallowCopy(doc, result);
}
QOX_Exception QOX_PDFDocGetSDFDoc(QOX_PDFDoc doc, QOX_SDFDoc* result) {
  return Guard([&] { *result = doc; });
}
QOX_Exception QOX_PDFDocDestroy(QOX_PDFDoc doc) { return QOX_SDFDocDestroy(doc); }

QOX_Exception QOX_PDFDocGetTrailer(QOX_PDFDoc doc, QOX_Obj* result) { return QOX_SDFDocGetTrailer(doc, result); }
QOX_Exception QOX_PDFDocGetRoot(QOX_PDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Doc(doc).GetRoot()); });
}
QOX_Exception QOX_PDFDocGetPages(QOX_PDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Doc(doc).GetPages()); });
}
QOX_Exception QOX_PDFDocGetDocInfo(QOX_PDFDoc doc, QOX_Obj* result) { return QOX_SDFDocGetTrailer(doc, result); }
QOX_Exception QOX_PDFDocHasRepairedXRef(QOX_PDFDoc doc, bool* result) { return QOX_SDFDocHasRepairedXRef(doc, result); }
QOX_Exception QOX_PDFDocIsModified(QOX_PDFDoc doc, bool* result) {
  return Guard([&] { *result = Doc(doc).GetImpl().IsModified(); });
}
QOX_Exception QOX_PDFDocIsLinearized(QOX_PDFDoc doc, bool* result) {
  return Guard([&] { *result = Doc(doc).GetImpl().GetLinearizationDict(); });
}

QOX_Exception QOX_PDFDocIsEncrypted(QOX_PDFDoc doc, bool* result) { return QOX_SDFDocIsEncrypted(doc, result); }
QOX_Exception QOX_PDFDocInitSecurityHandler(QOX_PDFDoc doc, void* custom_data, bool* result) {
  return QOX_SDFDocInitSecurityHandler(doc, custom_data, result);
}
QOX_Exception QOX_PDFDocInitStdSecurityHandler(QOX_PDFDoc doc, const char* password, int32_t length, bool* result) {
  return QOX_SDFDocInitStdSecurityHandler(doc, password, length, result);
}
QOX_Exception QOX_PDFDocInitStdSecurityHandlerUString(QOX_PDFDoc doc, QOX_UString password, bool* result) {
  return QOX_SDFDocInitStdSecurityHandlerUString(doc, password, result);
}
QOX_Exception QOX_PDFDocInitStdSecurityHandlerBuffer(QOX_PDFDoc doc, const uint8_t* password, uint64_t size,
                                                     bool* result) {
  return QOX_SDFDocInitStdSecurityHandlerBuffer(doc, password, size, result);
}
QOX_Exception QOX_PDFDocGetSecurityHandler(QOX_PDFDoc doc, QOX_SecurityHandler* result) {
  return QOX_SDFDocGetSecurityHandler(doc, result);
}
QOX_Exception QOX_PDFDocSetSecurityHandler(QOX_PDFDoc doc, QOX_SecurityHandler handler) {
  return QOX_SDFDocSetSecurityHandler(doc, handler);
}
QOX_Exception QOX_PDFDocRemoveSecurity(QOX_PDFDoc doc) { return QOX_SDFDocRemoveSecurity(doc); }

QOX_Exception QOX_PDFDocSave(QOX_PDFDoc doc, QOX_UString path, uint32_t flags) {
  return QOX_SDFDocSave(doc, path, flags, nullptr, HeaderFor(flags));
}
QOX_Exception QOX_PDFDocSaveMemoryBuffer(QOX_PDFDoc doc, uint32_t flags, const uint8_t** data, uint64_t* size) {
  return QOX_SDFDocSaveMemory(doc, data, size, flags, nullptr, HeaderFor(flags));
}
QOX_Exception QOX_PDFDocSaveStream(QOX_PDFDoc doc, QOX_Filter output, uint32_t flags) {
  return QOX_SDFDocSaveStream(doc, output, flags, HeaderFor(flags));
}

QOX_Exception QOX_PDFDocGetPageCount(QOX_PDFDoc doc, uint32_t* result) {
  return Guard([&] { *result = Doc(doc).GetPageCount(); });
}
QOX_Exception QOX_PDFDocGetPage(QOX_PDFDoc doc, uint32_t page_number, QOX_Page* result) {
  return Guard([&] { *result = Lend(Doc(doc).FindPage(page_number).GetSDFObj()); });
}
QOX_Exception QOX_PDFDocGetPageIterator(QOX_PDFDoc doc, uint32_t page_number, QOX_Iterator* result) {
  return Guard(
      [&] { *result = api::NewHandle(std::make_unique<PolyPageIterator>(Doc(doc).GetPageIterator(page_number))); });
}
QOX_Exception QOX_PDFDocPageCreate(QOX_PDFDoc doc, const QOX_Rect* media_box, QOX_Page* result) {
  return Guard([&] { *result = Lend(Doc(doc).PageCreate(Value(media_box)).GetSDFObj()); });
}
QOX_Exception QOX_PDFDocPageInsert(QOX_PDFDoc doc, QOX_Iterator where, QOX_Page page) {
  return Guard([&] { Doc(doc).PageInsert(Position(where, "QOX_PDFDocPageInsert"), Object(page)); });
}
QOX_Exception QOX_PDFDocPagePushFront(QOX_PDFDoc doc, QOX_Page page) {
  return Guard([&] { Doc(doc).PagePushFront(Object(page)); });
}
QOX_Exception QOX_PDFDocPagePushBack(QOX_PDFDoc doc, QOX_Page page) {
  return Guard([&] { Doc(doc).PagePushBack(Object(page)); });
}
QOX_Exception QOX_PDFDocPageRemove(QOX_PDFDoc doc, QOX_Iterator where) {
  return Guard([&] { Doc(doc).PageRemove(Position(where, "QOX_PDFDocPageRemove")); });
}
