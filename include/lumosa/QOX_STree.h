/* The logical structure of a document: what is a heading, a paragraph or a table, for readers who can't see it.
 *
 *   QOX_STreeCreateFromPDFDoc(doc, &tree);
 *   QOX_SElementCreateFromPDFDoc(doc, "P", &paragraph);
 *   QOX_STreeInsert(tree, &paragraph, 0);
 *   QOX_SElementCreateContentItem(&paragraph, doc, page, 0, &mark);   the content follows in a mark with that number
 *
 * Elements and content items are records of the caller, whose objects belong to the document. An element knows the
 * kids that it had when its record was made, and those that were inserted by way of it since.
 */
#ifndef QOX_STREE_H
#define QOX_STREE_H

#include "lumosa/QOX_PDFDoc.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Dictionaries of the document */
typedef QOX_Obj QOX_STree;
typedef QOX_Obj QOX_RoleMap;
typedef QOX_Obj QOX_ClassMap;
typedef QOX_Obj QOX_AttrObj;

/* What an element has besides other elements: content of a page, or an object such as an annotation. */
typedef struct {
  QOX_Obj mp_item;
  QOX_Obj mp_parent;
} QOX_ContentItem;

/* The tree */

/* That of the document, which gets an empty one if it has none. */
QOX_Exception QOX_STreeCreateFromPDFDoc(QOX_PDFDoc doc, QOX_STree* result);
QOX_Exception QOX_STreeCreate(QOX_Obj dict, QOX_STree* result);
QOX_Exception QOX_STreeCopy(QOX_STree tree, QOX_STree* result);
QOX_Exception QOX_STreeGetSDFObj(QOX_STree tree, QOX_Obj* result);
QOX_Exception QOX_STreeIsValid(QOX_STree tree, bool* result);

/* An element that isn't there has null objects. */
QOX_Exception QOX_STreeGetNumKids(QOX_STree tree, int32_t* result);
QOX_Exception QOX_STreeGetKid(QOX_STree tree, int32_t index, QOX_SElement* result);
/* By its identifier, which is bytes */
QOX_Exception QOX_STreeGetElement(QOX_STree tree, const uint8_t* id, uint32_t id_size, QOX_SElement* result);
/* Beyond the last kid, or with a number below 0, the element becomes the last one. */
QOX_Exception QOX_STreeInsert(QOX_STree tree, QOX_SElement* kid, int32_t index);

/* Null when the tree has none. */
QOX_Exception QOX_STreeGetRoleMap(QOX_STree tree, QOX_RoleMap* result);
QOX_Exception QOX_STreeGetClassMap(QOX_STree tree, QOX_ClassMap* result);

/* What types of the document's own stand for */

QOX_Exception QOX_RoleMapCreate(QOX_Obj dict, QOX_RoleMap* result);
QOX_Exception QOX_RoleMapCopy(QOX_RoleMap map, QOX_RoleMap* result);
QOX_Exception QOX_RoleMapGetSDFObj(QOX_RoleMap map, QOX_Obj* result);
QOX_Exception QOX_RoleMapIsValid(QOX_RoleMap map, bool* result);
/* The next type, which may have a role itself; null when there is none. It belongs to the document. */
QOX_Exception QOX_RoleMapGetDirectMap(QOX_RoleMap map, const char* type, const char** result);

/* Attributes that elements share, by names */

QOX_Exception QOX_ClassMapCreate(QOX_Obj dict, QOX_ClassMap* result);
QOX_Exception QOX_ClassMapCopy(QOX_ClassMap map, QOX_ClassMap* result);
QOX_Exception QOX_ClassMapGetSDFObj(QOX_ClassMap map, QOX_Obj* result);
QOX_Exception QOX_ClassMapIsValid(QOX_ClassMap map, bool* result);

/* Elements */

/* A new element, of a type such as "H1", which is in no tree yet. */
QOX_Exception QOX_SElementCreateFromPDFDoc(QOX_PDFDoc doc, const char* type, QOX_SElement* result);
QOX_Exception QOX_SElementCreate(QOX_Obj dict, QOX_SElement* result);
QOX_Exception QOX_SElementAssign(QOX_SElement* left, const QOX_SElement* right);
QOX_Exception QOX_SElementGetSDFObj(const QOX_SElement* element, QOX_Obj* result);
QOX_Exception QOX_SElementIsValid(const QOX_SElement* element, bool* result);
/* Null when it has none. */
QOX_Exception QOX_SElementGetType(const QOX_SElement* element, const char** result);
/* That of a top element is the tree. */
QOX_Exception QOX_SElementGetParent(const QOX_SElement* element, QOX_SElement* result);
QOX_Exception QOX_SElementGetStructTreeRoot(const QOX_SElement* element, QOX_STree* result);

QOX_Exception QOX_SElementGetNumKids(const QOX_SElement* element, int32_t* result);
QOX_Exception QOX_SElementIsContentItem(const QOX_SElement* element, int32_t index, bool* result);
QOX_Exception QOX_SElementGetAsContentItem(const QOX_SElement* element, int32_t index, QOX_ContentItem* result);
QOX_Exception QOX_SElementGetAsStructElem(const QOX_SElement* element, int32_t index, QOX_SElement* result);
/* Beyond the last kid, or with a number below 0, the element becomes the last one. */
QOX_Exception QOX_SElementInsert(QOX_SElement* element, QOX_SElement* kid, int32_t index);
/* Gives the number that the content of the page has to be marked with, as /MCID. Below 0, it becomes the first kid. */
QOX_Exception QOX_SElementCreateContentItem(QOX_SElement* element, QOX_PDFDoc doc, QOX_Page page, int32_t index,
                                            int32_t* result);

/* The caller frees the texts, which are empty when they are missing. */
QOX_Exception QOX_SElementGetID(const QOX_SElement* element, QOX_Obj* result);
QOX_Exception QOX_SElementHasTitle(const QOX_SElement* element, bool* result);
QOX_Exception QOX_SElementGetTitle(const QOX_SElement* element, QOX_UString* result);
QOX_Exception QOX_SElementHasActualText(const QOX_SElement* element, bool* result);
QOX_Exception QOX_SElementGetActualText(const QOX_SElement* element, QOX_UString* result);
QOX_Exception QOX_SElementHasAlt(const QOX_SElement* element, bool* result);
QOX_Exception QOX_SElementGetAlt(const QOX_SElement* element, QOX_UString* result);

/* Content items */

enum {
  QOX_ContentItemMCR = 0,  /* a mark, with the page or form that it is in */
  QOX_ContentItemMCID = 1, /* only its number: it is on the page of the element */
  QOX_ContentItemOBJR = 2, /* an annotation, a form or an image */
  QOX_ContentItemUnknown = 3
};
QOX_Exception QOX_ContentItemCopy(const QOX_ContentItem* item, QOX_ContentItem* result);
QOX_Exception QOX_ContentItemGetType(const QOX_ContentItem* item, int32_t* result);
QOX_Exception QOX_ContentItemGetParent(const QOX_ContentItem* item, QOX_SElement* result);
QOX_Exception QOX_ContentItemGetSDFObj(const QOX_ContentItem* item, QOX_Obj* result);
/* These are null when there is none. */
QOX_Exception QOX_ContentItemGetPage(const QOX_ContentItem* item, QOX_Obj* result);
QOX_Exception QOX_ContentItemGetContainingStm(const QOX_ContentItem* item, QOX_Obj* result);
QOX_Exception QOX_ContentItemGetStmOwner(const QOX_ContentItem* item, QOX_Obj* result);
QOX_Exception QOX_ContentItemGetRefObj(const QOX_ContentItem* item, QOX_Obj* result);
/* The number of the mark, -1 when there is none. */
QOX_Exception QOX_ContentItemGetMCID(const QOX_ContentItem* item, int32_t* result);

/* Attributes of elements */

QOX_Exception QOX_AttrObjCreate(QOX_Obj dict, QOX_AttrObj* result);
QOX_Exception QOX_AttrObjCopy(QOX_AttrObj attributes, QOX_AttrObj* result);
QOX_Exception QOX_AttrObjGetSDFObj(QOX_AttrObj attributes, QOX_Obj* result);
/* Who defines them, such as "Layout". It belongs to the document. */
QOX_Exception QOX_AttrObjGetOwner(QOX_AttrObj attributes, const char** result);

#ifdef __cplusplus
}
#endif
#endif
