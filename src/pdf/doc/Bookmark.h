// The outline of a document: a tree of items, each with a title and a place to go to or an action. /Count tells how
// many items below one are visible; it is negative while the item is closed.
#pragma once

#include "base/text/UString.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

class Bookmark {
public:
  Bookmark(SDF::Obj* item = nullptr) noexcept : mp_obj(item) {}
  SDF::Obj* GetSDFObj() const noexcept { return mp_obj; }
  bool IsValid() const;
  SDF::Obj* GetTitleObj() const;
  void SetTitle(const UString& title);

private:
  SDF::Obj* mp_obj;
};

bool IMPL_QOX_BookmarkHasChildren(Bookmark item);
Bookmark IMPL_QOX_BookmarkGetNext(Bookmark item);
Bookmark IMPL_QOX_BookmarkGetPrev(Bookmark item);
Bookmark IMPL_QOX_BookmarkGetFirstChild(Bookmark item);
Bookmark IMPL_QOX_BookmarkGetLastChild(Bookmark item);
Bookmark IMPL_QOX_BookmarkGetParent(Bookmark item);
void IMPL_QOX_BookmarkAddChild(Bookmark parent, Bookmark item);
Bookmark IMPL_QOX_BookmarkAddNewChild(Bookmark parent, const UString& title);
void IMPL_QOX_BookmarkAddNext(Bookmark item, Bookmark next);
void IMPL_QOX_BookmarkAddPrev(Bookmark item, Bookmark previous);
Bookmark IMPL_QOX_BookmarkAddNewNext(Bookmark item, const UString& title);
Bookmark IMPL_QOX_BookmarkAddNewPrev(Bookmark item, const UString& title);
void IMPL_QOX_BookmarkUnlink(Bookmark item);  // with what is below it
uint32_t IMPL_QOX_BookmarkGetIndent(Bookmark item);
bool IMPL_QOX_BookmarkIsOpen(Bookmark item);
void IMPL_QOX_BookmarkSetOpen(Bookmark item, bool open);
int32_t IMPL_QOX_BookmarkGetOpenCount(Bookmark item);
SDF::Obj* IMPL_QOX_BookmarkGetAction(Bookmark item);  // or its destination
void IMPL_QOX_BookmarkSetAction(Bookmark item, SDF::Obj* target);
void IMPL_QOX_BookmarkRemoveAction(Bookmark item);
int32_t IMPL_QOX_BookmarkGetFlags(Bookmark item);
void IMPL_QOX_BookmarkSetFlags(Bookmark item, int32_t flags);
void IMPL_QOX_BookmarkGetColor(Bookmark item, double* r, double* g, double* b);
void IMPL_QOX_BookmarkSetColor(Bookmark item, double r, double g, double b);

Bookmark FindBookmark(Bookmark start, const UString& title);  // in the item, what is below it, and its next siblings

}  // namespace qox::PDF
