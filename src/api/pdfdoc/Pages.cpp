// The pages of a document: finding, adding, removing and copying them.
#include "api/pdfdoc/Doc.h"
#include "api/pdfdoc/PolyPageIterator.h"
#include "api/values/RectHandle.h"
#include "pdf/doc/PageSet.h"
#include "pdf/import/PageImport.h"

using namespace qox;
using namespace qox::api;
using PDF::PageSet;
using PDF::PDFDoc;

namespace {

PDF::PageIterator& Position(QOX_Iterator iterator) {
  auto* temp = dynamic_cast<PolyPageIterator*>(&Unwrap<PolyIterator>(iterator));
  QOX_REQUIRE_AS("temp!=0", temp, "Incorrect Iterator Type.");
  return temp->GetPosition();
}

PageSet Range(uint32_t first, uint32_t last) {
  PageSet pages;
  pages.AddRange(first, last);
  return pages;
}

void Insert(QOX_PDFDoc doc, uint32_t before, QOX_PDFDoc source, const PageSet& pages, uint32_t flags) {
  Doc(doc).InsertPages(before, Doc(source), pages.GetPages(), flags);
}
void Move(QOX_PDFDoc doc, uint32_t before, QOX_PDFDoc source, const PageSet& pages, uint32_t flags) {
  PDFDoc from = Doc(source);
  Doc(doc).MovePages(before, from, pages, flags);
}

}  // namespace

QOX_Exception QOX_PDFDocGetPageCount(QOX_PDFDoc doc, uint32_t* result) {
  return Guard([&] { *result = Doc(doc).GetPageCount(); });
}
QOX_Exception QOX_PDFDocGetPage(QOX_PDFDoc doc, uint32_t page_number, QOX_Page* result) {
  return Guard([&] { *result = Lend(Doc(doc).FindPage(page_number).GetSDFObj()); });
}
QOX_Exception QOX_PDFDocGetPageIterator(QOX_PDFDoc doc, uint32_t page_number, QOX_Iterator* result) {
  return Guard([&] { *result = NewHandle(std::make_unique<PolyPageIterator>(Doc(doc).GetPageIterator(page_number))); });
}
QOX_Exception QOX_PDFDocPageCreate(QOX_PDFDoc doc, const QOX_Rect* media_box, QOX_Page* result) {
  return Guard([&] { *result = Lend(Doc(doc).PageCreate(Value(media_box)).GetSDFObj()); });
}
QOX_Exception QOX_PDFDocPageInsert(QOX_PDFDoc doc, QOX_Iterator where, QOX_Page page) {
  return Guard([&] { Doc(doc).PageInsert(Position(where), ObjectOf(page)); });
}
QOX_Exception QOX_PDFDocPagePushFront(QOX_PDFDoc doc, QOX_Page page) {
  return Guard([&] { Doc(doc).PagePushFront(ObjectOf(page)); });
}
QOX_Exception QOX_PDFDocPagePushBack(QOX_PDFDoc doc, QOX_Page page) {
  return Guard([&] { Doc(doc).PagePushBack(ObjectOf(page)); });
}
QOX_Exception QOX_PDFDocPageRemove(QOX_PDFDoc doc, QOX_Iterator where) {
  return Guard([&] { Doc(doc).PageRemove(Position(where)); });
}

QOX_Exception QOX_PDFDocInsertPages(QOX_PDFDoc doc, uint32_t insert_before, QOX_PDFDoc source, uint32_t first,
                                    uint32_t last, uint32_t flags) {
  return Guard([&] { Insert(doc, insert_before, source, Range(first, last), flags); });
}
QOX_Exception QOX_PDFDocInsertPageSet(QOX_PDFDoc doc, uint32_t insert_before, QOX_PDFDoc source, QOX_PageSet pages,
                                      uint32_t flags) {
  return Guard([&] { Insert(doc, insert_before, source, Unwrap<PageSet>(pages), flags); });
}
QOX_Exception QOX_PDFDocMovePages(QOX_PDFDoc doc, uint32_t move_before, QOX_PDFDoc source, uint32_t first,
                                  uint32_t last, uint32_t flags) {
  return Guard([&] { Move(doc, move_before, source, Range(first, last), flags); });
}
QOX_Exception QOX_PDFDocMovePageSet(QOX_PDFDoc doc, uint32_t move_before, QOX_PDFDoc source, QOX_PageSet pages,
                                    uint32_t flags) {
  return Guard([&] { Move(doc, move_before, source, Unwrap<PageSet>(pages), flags); });
}
QOX_Exception QOX_PDFDocImportPages(QOX_PDFDoc doc, const QOX_Page* pages, int32_t count, bool import_bookmarks,
                                    QOX_Page* imported) {
  return Guard([&] {
    std::vector<PDF::Page> sources;
    for (const QOX_Page page : Values(pages, std::max(count, 0))) sources.emplace_back(&Unwrap<SDF::Obj>(page));
    PDFDoc to = Doc(doc);
    const uint32_t flags = import_bookmarks ? uint32_t{PDF::e_import_bookmarks} : 0;
    for (PDF::Page copy : PDF::ImportPages(to, sources, flags, INT32_MAX)) *imported++ = Lend(copy.GetSDFObj());
  });
}

QOX_Exception QOX_PDFDocPageRemove2(QOX_PDFDoc, QOX_Iterator) {
  return Guard([] { QOX_FAIL("PageRemove2 is not available in this build"); });
}
QOX_Exception QOX_PDFDocInsertPageSet2(QOX_PDFDoc, uint32_t, QOX_PDFDoc, QOX_PageSet, uint32_t) {
  return Guard([] { QOX_FAIL("InsertPageSet2 is not available in this build"); });
}
