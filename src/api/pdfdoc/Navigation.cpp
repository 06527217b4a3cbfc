// What the catalog of a document offers to find one's way in it.
#include "api/navigation/Navigation.h"

#include "api/navigation/PageLabels.h"
#include "api/pdfdoc/Doc.h"
#include "pdf/doc/Action.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_PDFDocGetFirstBookmark(QOX_PDFDoc doc, QOX_Bookmark* result) {
  return Guard([&] { *result = Lend(Doc(doc).GetFirstBookmark()); });
}
QOX_Exception QOX_PDFDocAddRootBookmark(QOX_PDFDoc doc, QOX_Bookmark bookmark) {
  return Guard([&] { Doc(doc).AddRootBookmark(&Unwrap<SDF::Obj>(bookmark)); });
}
QOX_Exception QOX_PDFDocGetOpenAction(QOX_PDFDoc doc, QOX_Action* result) {
  return Guard([&] { *result = Lend(Doc(doc).GetOpenAction()); });
}
QOX_Exception QOX_PDFDocGetTriggerAction(QOX_PDFDoc doc, int32_t trigger, QOX_Action* result) {
  return Guard([&] { *result = Lend(PDF::GetTriggerAction(Doc(doc).GetRoot(), static_cast<uint32_t>(trigger))); });
}
QOX_Exception QOX_PDFDocSetOpenAction(QOX_PDFDoc doc, QOX_Action action) {
  return Guard([&] { Doc(doc).SetOpenAction(Unwrap<SDF::Obj>(action)); });
}
QOX_Exception QOX_PDFDocAddFileAttachment(QOX_PDFDoc doc, QOX_UString key, QOX_FileSpec file) {
  return Guard([&] { Doc(doc).AddFileAttachment(Text(key), &Unwrap<SDF::Obj>(file)); });
}
QOX_Exception QOX_PDFDocGetPageLabel(QOX_PDFDoc doc, int32_t page_number, QOX_PageLabel* result) {
  return Guard([&] { *result = Lend(Doc(doc).GetPageLabel(page_number)); });
}
QOX_Exception QOX_PDFDocSetPageLabel(QOX_PDFDoc doc, int32_t page_number, const QOX_PageLabel* label) {
  return Guard([&] { Doc(doc).SetPageLabel(page_number, Label(label)); });
}
QOX_Exception QOX_PDFDocRemovePageLabel(QOX_PDFDoc doc, int32_t page_number) {
  return Guard([&] { Doc(doc).RemovePageLabel(page_number); });
}
QOX_Exception QOX_PDFDocGetStructTree(QOX_PDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Doc(doc).GetStructTree()); });
}
QOX_Exception QOX_PDFDocHasOC(QOX_PDFDoc doc, bool* result) {
  return Guard([&] { *result = Doc(doc).HasOC(); });
}
QOX_Exception QOX_PDFDocGetOCGs(QOX_PDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Doc(doc).GetOCGs()); });
}
QOX_Exception QOX_PDFDocGetOCGConfig(QOX_PDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Doc(doc).GetOCGConfig()); });
}
