/* Squiggly lines under text. Their areas: see QOX_TextMarkupAnnot.h. */
#ifndef QOX_SQUIGGLYANNOT_H
#define QOX_SQUIGGLYANNOT_H

#include "lumosa/QOX_TextMarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Black until it gets another colour. */
QOX_Exception QOX_SquigglyAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_SquigglyAnnot* result);
QOX_Exception QOX_SquigglyAnnotCreateFromObj(QOX_Obj dictionary, QOX_SquigglyAnnot* result);
QOX_Exception QOX_SquigglyAnnotCreateFromAnnot(QOX_Annot annot, QOX_SquigglyAnnot* result);

#ifdef __cplusplus
}
#endif

#endif
