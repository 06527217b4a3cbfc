#include "lumosa/QOX_Bookmark.h"

#include "api/navigation/Navigation.h"
#include "sdf/doc/Document.h"
#include "sdf/security/DocSecurity.h"

using namespace qox;
using namespace qox::api;
using PDF::Bookmark;

namespace {

Bookmark Item(QOX_Bookmark handle) { return Bookmark(ObjectOf(handle)); }

}  // namespace

QOX_Exception QOX_BookmarkCreate(QOX_PDFDoc doc, QOX_UString title, QOX_Bookmark* result) {
  return Guard([&] {
    SDF::Obj* item = Unwrap<SDF::Document>(doc).CreateIndirectDict();
    item->PutText(SDF::N::Title, Text(title));
    *result = Lend(item);
  });
}
QOX_Exception QOX_BookmarkCreateFromObj(QOX_Obj item, QOX_Bookmark* result) {
  return Guard([&] { *result = item; });
}
QOX_Exception QOX_BookmarkCopy(QOX_Bookmark bookmark, QOX_Bookmark* result) {
  return Guard([&] { *result = bookmark; });
}
QOX_Exception QOX_BookmarkCompare(QOX_Bookmark bookmark, QOX_Bookmark other, bool* result) {
  return Guard([&] { *result = bookmark == other; });
}
QOX_Exception QOX_BookmarkIsValid(QOX_Bookmark bookmark, bool* result) {
  return Guard([&] { *result = Item(bookmark).IsValid(); });
}
QOX_Exception QOX_BookmarkGetSDFObj(QOX_Bookmark bookmark, QOX_Obj* result) {
  return Guard([&] { *result = bookmark; });
}

QOX_Exception QOX_BookmarkHasChildren(QOX_Bookmark bookmark, bool* result) {
  return Guard([&] { *result = Item(bookmark).HasChildren(); });
}
QOX_Exception QOX_BookmarkGetNext(QOX_Bookmark bookmark, QOX_Bookmark* result) {
  return Guard([&] { *result = Lend(Item(bookmark).GetNext()); });
}
QOX_Exception QOX_BookmarkGetPrev(QOX_Bookmark bookmark, QOX_Bookmark* result) {
  return Guard([&] { *result = Lend(Item(bookmark).GetPrev()); });
}
QOX_Exception QOX_BookmarkGetFirstChild(QOX_Bookmark bookmark, QOX_Bookmark* result) {
  return Guard([&] { *result = Lend(Item(bookmark).GetFirstChild()); });
}
QOX_Exception QOX_BookmarkGetLastChild(QOX_Bookmark bookmark, QOX_Bookmark* result) {
  return Guard([&] { *result = Lend(Item(bookmark).GetLastChild()); });
}
QOX_Exception QOX_BookmarkGetParent(QOX_Bookmark bookmark, QOX_Bookmark* result) {
  return Guard([&] { *result = Lend(Item(bookmark).GetParent()); });
}
QOX_Exception QOX_BookmarkGetIndent(QOX_Bookmark bookmark, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Item(bookmark).GetIndent()); });
}
QOX_Exception QOX_BookmarkFind(QOX_Bookmark start, QOX_UString title, QOX_Bookmark* result) {
  return Guard([&] { *result = Lend(FindBookmark(Item(start), Text(title))); });
}

QOX_Exception QOX_BookmarkAddNewChild(QOX_Bookmark parent, QOX_UString title, QOX_Bookmark* result) {
  return Guard([&] { *result = Lend(Item(parent).AddNewChild(Text(title))); });
}
QOX_Exception QOX_BookmarkAddChild(QOX_Bookmark parent, QOX_Bookmark bookmark) {
  return Guard([&] { Item(parent).AddChild(Item(bookmark)); });
}
QOX_Exception QOX_BookmarkAddNewNext(QOX_Bookmark bookmark, QOX_UString title, QOX_Bookmark* result) {
  return Guard([&] { *result = Lend(Item(bookmark).AddNewNext(Text(title))); });
}
QOX_Exception QOX_BookmarkAddNext(QOX_Bookmark bookmark, QOX_Bookmark next) {
  return Guard([&] { Item(bookmark).AddNext(Item(next)); });
}
QOX_Exception QOX_BookmarkAddNewPrev(QOX_Bookmark bookmark, QOX_UString title, QOX_Bookmark* result) {
  return Guard([&] { *result = Lend(Item(bookmark).AddNewPrev(Text(title))); });
}
QOX_Exception QOX_BookmarkAddPrev(QOX_Bookmark bookmark, QOX_Bookmark previous) {
  return Guard([&] { Item(bookmark).AddPrev(Item(previous)); });
}
QOX_Exception QOX_BookmarkDelete(QOX_Bookmark bookmark) { return QOX_BookmarkUnlink(bookmark); }
QOX_Exception QOX_BookmarkUnlink(QOX_Bookmark bookmark) {
  return Guard([&] { Item(bookmark).Unlink(); });
}

QOX_Exception QOX_BookmarkIsOpen(QOX_Bookmark bookmark, bool* result) {
  return Guard([&] { *result = Item(bookmark).IsOpen(); });
}
QOX_Exception QOX_BookmarkSetOpen(QOX_Bookmark bookmark, bool open) {
  return Guard([&] { Item(bookmark).SetOpen(open); });
}
QOX_Exception QOX_BookmarkGetOpenCount(QOX_Bookmark bookmark, int32_t* result) {
  return Guard([&] { *result = Item(bookmark).GetOpenCount(); });
}

QOX_Exception QOX_BookmarkGetTitle(QOX_Bookmark bookmark, QOX_UString* result) {
  return Guard([&] {
    const SDF::Obj* title = Item(bookmark).GetTitleObj();
    SDF::RequireTexts(title);
    *result = NewHandle(title ? title->GetAsPDFText() : UString());
  });
}
QOX_Exception QOX_BookmarkGetTitleObj(QOX_Bookmark bookmark, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Item(bookmark).GetTitleObj()); });
}
QOX_Exception QOX_BookmarkSetTitle(QOX_Bookmark bookmark, QOX_UString title) {
  return Guard([&] { Item(bookmark).SetTitle(Text(title)); });
}
QOX_Exception QOX_BookmarkGetAction(QOX_Bookmark bookmark, QOX_Action* result) {
  return Guard([&] { *result = Lend(Item(bookmark).GetAction()); });
}
QOX_Exception QOX_BookmarkSetAction(QOX_Bookmark bookmark, QOX_Action action) {
  return Guard([&] { Item(bookmark).SetAction(ObjectOf(action)); });
}
QOX_Exception QOX_BookmarkRemoveAction(QOX_Bookmark bookmark) {
  return Guard([&] { Item(bookmark).RemoveAction(); });
}
QOX_Exception QOX_BookmarkGetFlags(QOX_Bookmark bookmark, int32_t* result) {
  return Guard([&] { *result = Item(bookmark).GetFlags(); });
}
QOX_Exception QOX_BookmarkSetFlags(QOX_Bookmark bookmark, int32_t flags) {
  return Guard([&] { Item(bookmark).SetFlags(flags); });
}
QOX_Exception QOX_BookmarkGetColor(QOX_Bookmark bookmark, double* red, double* green, double* blue) {
  return Guard([&] { Item(bookmark).GetColor(red, green, blue); });
}
QOX_Exception QOX_BookmarkSetColor(QOX_Bookmark bookmark, double red, double green, double blue) {
  return Guard([&] { Item(bookmark).SetColor(red, green, blue); });
}
