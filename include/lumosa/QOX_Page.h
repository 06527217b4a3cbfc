/* Pages: their boxes, rotation and size, their content, resources and annotations.
 *
 * A page is its dictionary (QOX_Obj) and belongs to its document: there is nothing to free. Functions that only read
 * take a null page, too, and answer as for a page that has nothing.
 *
 * Boxes are in points, as the document has them: their corners may be in any order.
 */
#ifndef QOX_PAGE_H
#define QOX_PAGE_H

#include "lumosa/QOX_Matrix2D.h"
#include "lumosa/QOX_Rect.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The boxes of a page. */
enum {
  QOX_PageMediaBox = 0, /* the sheet */
  QOX_PageCropBox = 1,  /* what is shown of it */
  QOX_PageBleedBox = 2,
  QOX_PageTrimBox = 3,
  QOX_PageArtBox = 4,
  QOX_PageUserCropBox = 5 /* the library's own: a crop box for the time being */
};
typedef int32_t QOX_PageBox;

/* Rotations, clockwise, in quarters of a turn. */
enum { QOX_PageRotate0 = 0, QOX_PageRotate90 = 1, QOX_PageRotate180 = 2, QOX_PageRotate270 = 3 };
typedef int32_t QOX_PageRotate;

/* From a page's dictionary, and back. */
QOX_Exception QOX_PageCreate(QOX_Obj page_dict, QOX_Page* result);
QOX_Exception QOX_PageGetSDFObj(QOX_Page page, QOX_Obj* result);
QOX_Exception QOX_PageCopy(QOX_Page page, QOX_Page* result);
/* False for null and for what is no dictionary. */
QOX_Exception QOX_PageIsValid(QOX_Page page, bool* result);
/* The page's number in its document, from 1; 0 when it isn't in the page tree. */
QOX_Exception QOX_PageGetIndex(QOX_Page page, int32_t* result);

/* Boxes */

/* A page without a media box has the size 612 x 792; one without another box has the crop box for it, and one without a
 * crop box the media box. What lies outside the media box is cut off. */
QOX_Exception QOX_PageGetBox(QOX_Page page, QOX_PageBox box, QOX_Rect* result);
QOX_Exception QOX_PageSetBox(QOX_Page page, QOX_PageBox box, const QOX_Rect* rect);
QOX_Exception QOX_PageGetMediaBox(QOX_Page page, QOX_Rect* result);
QOX_Exception QOX_PageSetMediaBox(QOX_Page page, const QOX_Rect* rect);
QOX_Exception QOX_PageGetCropBox(QOX_Page page, QOX_Rect* result);
QOX_Exception QOX_PageSetCropBox(QOX_Page page, const QOX_Rect* rect);

/* Rotation */

QOX_Exception QOX_PageGetRotation(QOX_Page page, QOX_PageRotate* result);
QOX_Exception QOX_PageSetRotation(QOX_Page page, QOX_PageRotate rotation);
QOX_Exception QOX_PageAddRotations(QOX_PageRotate r0, QOX_PageRotate r1, QOX_PageRotate* result);
QOX_Exception QOX_PageSubtractRotations(QOX_PageRotate r0, QOX_PageRotate r1, QOX_PageRotate* result);
QOX_Exception QOX_PageRotationToDegree(QOX_PageRotate r, int32_t* result);
/* 0 for what is no quarter turn. */
QOX_Exception QOX_PageDegreeToRotation(int32_t degree, QOX_PageRotate* result);

/* The page as it is seen, upright. `angle` turns it further. */

QOX_Exception QOX_PageGetPageWidth(QOX_Page page, QOX_PageBox box, double* result);
QOX_Exception QOX_PageGetPageHeight(QOX_Page page, QOX_PageBox box, double* result);
/* From the page to the upright rectangle, which begins at 0 0. With `flip_y`, y grows downwards there. */
QOX_Exception QOX_PageGetDefaultMatrix(QOX_Page page, bool flip_y, QOX_PageBox box, QOX_PageRotate angle,
                                       QOX_Matrix2D* result);
/* All of the above at once, without `angle` but for the matrix; and the numbers of links and of other annotations, not
 * counting pop-ups. */
QOX_Exception QOX_PageGetPageInfo(QOX_Page page, bool flip_y, QOX_PageBox box, QOX_PageRotate angle, double* width,
                                  double* height, QOX_Matrix2D* matrix, QOX_PageRotate* rotation, uint32_t* link_count,
                                  uint32_t* annot_count);

/* The area that the page's content visibly paints, within the crop box; all 0 when there is none. Annotations don't
 * count, and neither do hidden layers. */
QOX_Exception QOX_PageGetVisibleContentBox(QOX_Page page, QOX_Rect* result);

/* Annotations. Each is a dictionary that belongs to the document. */

/* The array of them; null when there is none. */
QOX_Exception QOX_PageGetAnnots(QOX_Page page, QOX_Obj* result);
QOX_Exception QOX_PageGetNumAnnots(QOX_Page page, uint32_t* result);
/* Null behind the last one, and where a damaged page has none at this place. */
QOX_Exception QOX_PageGetAnnot(QOX_Page page, uint32_t index, QOX_Annot* result);
/* These put an annotation on the page and turn it with the page. A position behind the end appends. */
QOX_Exception QOX_PageAnnotInsert(QOX_Page page, int32_t pos, QOX_Annot annot);
/* The same, and a new element of the document's logical structure for it, below `parent`. Options, or null:
 * "Description", a text for those who can't see it, and "InsertIndex", the element's place among the kids of its
 * parent; without this it is the last one. */
QOX_Exception QOX_PageAnnotInsertWithTagging(QOX_Page page, int32_t pos, QOX_Annot annot, QOX_Obj parent,
                                             const QOX_OptionBase* options);
QOX_Exception QOX_PageAnnotPushBack(QOX_Page page, QOX_Annot annot);
QOX_Exception QOX_PageAnnotPushFront(QOX_Page page, QOX_Annot annot);
/* Its pop-up goes with it, unless another annotation has the same one. */
QOX_Exception QOX_PageAnnotRemove(QOX_Page page, QOX_Annot annot);
/* Only the annotation itself; nothing behind the last one. */
QOX_Exception QOX_PageAnnotRemoveByIndex(QOX_Page page, uint32_t index);
/* The same as QOX_FieldFlatten: the appearance of a field becomes a part of the page's content. */
QOX_Exception QOX_PageFlattenField(QOX_Page page, const QOX_Field* field);

/* What else a page has. Null stands for nothing. */

/* A stream, or an array of streams. */
QOX_Exception QOX_PageGetContents(QOX_Page page, QOX_Obj* result);
/* Fails when there are none. */
QOX_Exception QOX_PageGetResourceDict(QOX_Page page, QOX_Obj* result);
QOX_Exception QOX_PageGetThumb(QOX_Page page, QOX_Obj* result);
QOX_Exception QOX_PageHasTransition(QOX_Page page, bool* result);
/* How many 1/72 inches a unit of the page is. */
QOX_Exception QOX_PageGetUserUnitSize(QOX_Page page, double* result);
QOX_Exception QOX_PageSetUserUnitSize(QOX_Page page, double unit);
/* What happens when the page is opened (11) or closed (12). */
QOX_Exception QOX_PageGetTriggerAction(QOX_Page page, int32_t trigger, QOX_Action* result);
/* The entry of the page, or else of the nearest node above it in the page tree that has one. */
QOX_Exception QOX_PageFindInheritedAttribute(QOX_Page page, const char* attrib, QOX_Obj* result);

/* Scales the page with its content, boxes and annotations. A page without content stays as it is. */
QOX_Exception QOX_PageScale(QOX_Page page, double scale);

#ifdef __cplusplus
}
#endif

#endif
