/* Colour values: four components in place, or a larger number on the heap.
 *
 * A record in memory of the caller is good once QOX_ColorPtInit has filled it, and must not be moved or copied but with
 * QOX_ColorPtAssign. It needs QOX_ColorPtDestroy when it may hold more than four components.
 */
#ifndef QOX_COLORPT_H
#define QOX_COLORPT_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct {
  double* mp_colorants; /* the components */
  double m_place[4];    /* for the library */
} QOX_ColorPt;

/* Four components of 0. Free the point with QOX_ColorPtDestroy2. */
QOX_Exception QOX_ColorPtCreate(QOX_ColorPt** result);
/* Makes a point of the caller's memory, whatever that held before. */
QOX_Exception QOX_ColorPtInit(double x, double y, double z, double w, QOX_ColorPt* result);
QOX_Exception QOX_ColorPtAssign(QOX_ColorPt* left, const QOX_ColorPt* right);
/* Exactly equal. A point with its components in place never equals one with them on the heap. */
QOX_Exception QOX_ColorPtCompare(const QOX_ColorPt* a, const QOX_ColorPt* b, bool* result);
/* Frees what a point of QOX_ColorPtInit has on the heap; it is then one with four components again. */
QOX_Exception QOX_ColorPtDestroy(QOX_ColorPt* point);
/* Frees a point of QOX_ColorPtCreate; null is allowed. */
QOX_Exception QOX_ColorPtDestroy2(QOX_ColorPt* point);

QOX_Exception QOX_ColorPtSet(QOX_ColorPt* point, double x, double y, double z, double w);
QOX_Exception QOX_ColorPtSetByIndex(QOX_ColorPt* point, int32_t index, double value);
QOX_Exception QOX_ColorPtGet(const QOX_ColorPt* point, int32_t index, double* result);
/* Five or more move the components to the heap, and a larger number than ever before makes all of them 0. There are
 * always four at least, as long as they are in place. */
QOX_Exception QOX_ColorPtSetColorantNum(QOX_ColorPt* point, int32_t count);

#ifdef __cplusplus
}
#endif

#endif
