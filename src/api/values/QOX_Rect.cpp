/*
 * Handles rectangles for C callers, who own the struct; Value gives the library's Rect in the same
 * storage, so changes reach the caller directly. Most calls run under Guard and report through
 * QOX_Exception. The single-coordinate getters and setters at the end skip it and tolerate null
 * instead.
 */
#include "lumosa/QOX_Rect.h"

#include <cmath>

#include "api/frame/Frame.h"
#include "api/values/RectHandle.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_RectInit(double x1, double y1, double x2, double y2, QOX_Rect* result) {
  return Guard([&] { Value(result) = {x1, y1, x2, y2}; });
}
QOX_Exception QOX_RectAssign(QOX_Rect* left, const QOX_Rect* right) {
  return Guard([&] { Value(left) = Value(right); });
}
QOX_Exception QOX_RectAttach(QOX_Rect* rect, QOX_Obj obj) {
  return Guard([&] { Value(rect).Attach(ObjectOf(obj)); });
}
QOX_Exception QOX_RectUpdate(QOX_Rect* rect, QOX_Obj obj, bool* result) {
  return Guard([&] { *result = Value(rect).Update(ObjectOf(obj)); });
}
QOX_Exception QOX_RectGet(const QOX_Rect* rect, double* x1, double* y1, double* x2, double* y2) {
  return Guard([&] {
    // All four output pointers are written without a check, so none may be null.
    const Rect& r = Value(rect);
    *x1 = r.x1;
    *y1 = r.y1;
    *x2 = r.x2;
    *y2 = r.y2;
  });
}
QOX_Exception QOX_RectSet(QOX_Rect* rect, double x1, double y1, double x2, double y2) {
  return Guard([&] {
    // Must be a reference, or the assignments would change a copy. Only the coordinates are set,
    // whereas QOX_RectInit assigns a whole Rect.
    Rect& r = Value(rect);
    r.x1 = x1;
    r.y1 = y1;
    r.x2 = x2;
    r.y2 = y2;
  });
}
QOX_Exception QOX_RectWidth(const QOX_Rect* rect, double* result) {
  // The absolute value makes the order of the corners irrelevant: x1 = 50 and x2 = 10 give 40,
  // without normalizing the rectangle.
  return Guard([&] { *result = std::fabs(Value(rect).x2 - Value(rect).x1); });
}
QOX_Exception QOX_RectHeight(const QOX_Rect* rect, double* result) {
  return Guard([&] { *result = std::fabs(Value(rect).y2 - Value(rect).y1); });
}
QOX_Exception QOX_RectContains(const QOX_Rect* rect, double x, double y, bool* result) {
  return Guard([&] { *result = Value(rect).Contains(x, y); });
}
QOX_Exception QOX_RectIntersectRect(QOX_Rect* rect, const QOX_Rect* rect1, const QOX_Rect* rect2, bool* result) {
  // The first rectangle is the one IntersectRect is called on, the other two are its operands, and
  // its return value goes to result.
  return Guard([&] { *result = Value(rect).IntersectRect(Value(rect1), Value(rect2)); });
}
QOX_Exception QOX_RectNormalize(QOX_Rect* rect) {
  return Guard([&] { Value(rect).Normalize(); });
}
QOX_Exception QOX_RectInflate1(QOX_Rect* rect, double amount) { return QOX_RectInflate2(rect, amount, amount); }
QOX_Exception QOX_RectInflate2(QOX_Rect* rect, double x, double y) {
  return Guard([&] { Value(rect).Inflate(x, y); });
}

// A null rectangle reads as 0, which a caller cannot tell from a real coordinate of 0.
double QOX_RectGetX1(const QOX_Rect* rect) { return rect ? rect->x1 : 0; }
double QOX_RectGetY1(const QOX_Rect* rect) { return rect ? rect->y1 : 0; }
double QOX_RectGetX2(const QOX_Rect* rect) { return rect ? rect->x2 : 0; }
double QOX_RectGetY2(const QOX_Rect* rect) { return rect ? rect->y2 : 0; }
// A null rectangle is skipped silently, since there is no exception to return.
void QOX_RectSetX1(QOX_Rect* rect, double x1) {
  if (rect) rect->x1 = x1;
}
void QOX_RectSetY1(QOX_Rect* rect, double y1) {
  if (rect) rect->y1 = y1;
}
void QOX_RectSetX2(QOX_Rect* rect, double x2) {
  if (rect) rect->x2 = x2;
}
void QOX_RectSetY2(QOX_Rect* rect, double y2) {
  if (rect) rect->y2 = y2;
}
