/* Bookmarks: the outline of a document, a tree of titles that lead to places in it.
 *
 * QOX_PDFDocGetFirstBookmark gives the first item of the tree. A bookmark belongs to its document and is never freed.
 * Null stands for "none": the functions that walk the tree return it at the end. Asking a null bookmark for anything
 * but its validity is an error.
 */
#ifndef QOX_BOOKMARK_H
#define QOX_BOOKMARK_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* A new item, which is in no tree yet: link it with one of the Add functions or with QOX_PDFDocAddRootBookmark. */
QOX_Exception QOX_BookmarkCreate(QOX_PDFDoc doc, QOX_UString title, QOX_Bookmark* result);
QOX_Exception QOX_BookmarkCreateFromObj(QOX_Obj item, QOX_Bookmark* result);
QOX_Exception QOX_BookmarkCopy(QOX_Bookmark bookmark, QOX_Bookmark* result);                /* the same item */
QOX_Exception QOX_BookmarkCompare(QOX_Bookmark bookmark, QOX_Bookmark other, bool* result); /* true for the same item */
QOX_Exception QOX_BookmarkIsValid(QOX_Bookmark bookmark, bool* result);
QOX_Exception QOX_BookmarkGetSDFObj(QOX_Bookmark bookmark, QOX_Obj* result);

/* Walking */

QOX_Exception QOX_BookmarkHasChildren(QOX_Bookmark bookmark, bool* result);
QOX_Exception QOX_BookmarkGetNext(QOX_Bookmark bookmark, QOX_Bookmark* result);
QOX_Exception QOX_BookmarkGetPrev(QOX_Bookmark bookmark, QOX_Bookmark* result);
QOX_Exception QOX_BookmarkGetFirstChild(QOX_Bookmark bookmark, QOX_Bookmark* result);
QOX_Exception QOX_BookmarkGetLastChild(QOX_Bookmark bookmark, QOX_Bookmark* result);
/* Of an item at the top this is the root of the outline. An item that is in no tree has none: an error. */
QOX_Exception QOX_BookmarkGetParent(QOX_Bookmark bookmark, QOX_Bookmark* result);
/* How deep it lies: 1 at the top. */
QOX_Exception QOX_BookmarkGetIndent(QOX_Bookmark bookmark, int32_t* result);
/* The first item with exactly this title among the given one, those below it, and its next siblings with theirs. */
QOX_Exception QOX_BookmarkFind(QOX_Bookmark start, QOX_UString title, QOX_Bookmark* result);

/* Building. An item that is added must not be in a tree, and brings along what is below it. */

QOX_Exception QOX_BookmarkAddNewChild(QOX_Bookmark parent, QOX_UString title, QOX_Bookmark* result); /* the last one */
QOX_Exception QOX_BookmarkAddChild(QOX_Bookmark parent, QOX_Bookmark bookmark);
QOX_Exception QOX_BookmarkAddNewNext(QOX_Bookmark bookmark, QOX_UString title, QOX_Bookmark* result);
QOX_Exception QOX_BookmarkAddNext(QOX_Bookmark bookmark, QOX_Bookmark next);
QOX_Exception QOX_BookmarkAddNewPrev(QOX_Bookmark bookmark, QOX_UString title, QOX_Bookmark* result);
QOX_Exception QOX_BookmarkAddPrev(QOX_Bookmark bookmark, QOX_Bookmark previous);
/* Both take the item out of its tree, with what is below it; it can be added elsewhere. */
QOX_Exception QOX_BookmarkDelete(QOX_Bookmark bookmark);
QOX_Exception QOX_BookmarkUnlink(QOX_Bookmark bookmark);

/* Whether viewers show what is below the item. One without children is closed and stays so; the first one opens it. */
QOX_Exception QOX_BookmarkIsOpen(QOX_Bookmark bookmark, bool* result);
QOX_Exception QOX_BookmarkSetOpen(QOX_Bookmark bookmark, bool open);
/* The number of items visible below it; negative for those that would be if it were open. */
QOX_Exception QOX_BookmarkGetOpenCount(QOX_Bookmark bookmark, int32_t* result);

/* What it says and does */

QOX_Exception QOX_BookmarkGetTitle(QOX_Bookmark bookmark, QOX_UString* result); /* the caller frees it */
QOX_Exception QOX_BookmarkGetTitleObj(QOX_Bookmark bookmark, QOX_Obj* result);
QOX_Exception QOX_BookmarkSetTitle(QOX_Bookmark bookmark, QOX_UString title);
/* The action, or the destination of one that has no action; null when it has neither. */
QOX_Exception QOX_BookmarkGetAction(QOX_Bookmark bookmark, QOX_Action* result);
QOX_Exception QOX_BookmarkSetAction(QOX_Bookmark bookmark, QOX_Action action);
QOX_Exception QOX_BookmarkRemoveAction(QOX_Bookmark bookmark);
/* Bit 1 is italic, bit 2 bold. */
QOX_Exception QOX_BookmarkGetFlags(QOX_Bookmark bookmark, int32_t* result);
QOX_Exception QOX_BookmarkSetFlags(QOX_Bookmark bookmark, int32_t flags);
/* Red, green and blue from 0 to 1. */
QOX_Exception QOX_BookmarkGetColor(QOX_Bookmark bookmark, double* red, double* green, double* blue);
QOX_Exception QOX_BookmarkSetColor(QOX_Bookmark bookmark, double red, double green, double blue);

#ifdef __cplusplus
}
#endif

#endif
