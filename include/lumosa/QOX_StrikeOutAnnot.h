/* Lines through text. Their areas: see QOX_TextMarkupAnnot.h. */
#ifndef QOX_STRIKEOUTANNOT_H
#define QOX_STRIKEOUTANNOT_H

#include "lumosa/QOX_TextMarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Black until it gets another colour. */
QOX_Exception QOX_StrikeOutAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_StrikeOutAnnot* result);
QOX_Exception QOX_StrikeOutAnnotCreateFromObj(QOX_Obj dictionary, QOX_StrikeOutAnnot* result);
QOX_Exception QOX_StrikeOutAnnotCreateFromAnnot(QOX_Annot annot, QOX_StrikeOutAnnot* result);

#ifdef __cplusplus
}
#endif

#endif
