/* Rectangles: two corners in any order, in points.
 *
 * The records belong to the caller. One can mirror an array of four numbers in a document, such as a page box: it then
 * refers to the array, which belongs to the document, and only QOX_RectUpdate writes into that.
 */
#ifndef QOX_RECT_H
#define QOX_RECT_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct {
  double x1, y1, x2, y2;
  QOX_Obj mp_rect; /* the array, or null */
} QOX_Rect;

QOX_Exception QOX_RectInit(double x1, double y1, double x2, double y2, QOX_Rect* result);
QOX_Exception QOX_RectAssign(QOX_Rect* left, const QOX_Rect* right);

/* Reads the array and refers to it from then on. Null, or what is no array of four, gives 0 0 0 0. */
QOX_Exception QOX_RectAttach(QOX_Rect* rect, QOX_Obj obj);
/* Writes into this array, which the rectangle refers to from then on, or for null into the one that it refers to.
 * False when there is none, or when it is no array of four. */
QOX_Exception QOX_RectUpdate(QOX_Rect* rect, QOX_Obj obj, bool* result);

QOX_Exception QOX_RectGet(const QOX_Rect* rect, double* x1, double* y1, double* x2, double* y2);
QOX_Exception QOX_RectSet(QOX_Rect* rect, double x1, double y1, double x2, double y2);
QOX_Exception QOX_RectWidth(const QOX_Rect* rect, double* result);
QOX_Exception QOX_RectHeight(const QOX_Rect* rect, double* result);
/* Points on the border are inside. */
QOX_Exception QOX_RectContains(const QOX_Rect* rect, double x, double y, bool* result);
/* What the two share. False, and 0 0 0 0, when that has no area. */
QOX_Exception QOX_RectIntersectRect(QOX_Rect* rect, const QOX_Rect* rect1, const QOX_Rect* rect2, bool* result);
/* Orders the corners: x1 <= x2 and y1 <= y2. */
QOX_Exception QOX_RectNormalize(QOX_Rect* rect);
/* Moves each side outwards, or inwards for a negative amount. */
QOX_Exception QOX_RectInflate1(QOX_Rect* rect, double amount);
QOX_Exception QOX_RectInflate2(QOX_Rect* rect, double x, double y);

/* These can't fail: of a null rectangle, all are 0. */
double QOX_RectGetX1(const QOX_Rect* rect);
double QOX_RectGetY1(const QOX_Rect* rect);
double QOX_RectGetX2(const QOX_Rect* rect);
double QOX_RectGetY2(const QOX_Rect* rect);
void QOX_RectSetX1(QOX_Rect* rect, double x1);
void QOX_RectSetY1(QOX_Rect* rect, double y1);
void QOX_RectSetX2(QOX_Rect* rect, double x2);
void QOX_RectSetY2(QOX_Rect* rect, double y2);

#ifdef __cplusplus
}
#endif

#endif
