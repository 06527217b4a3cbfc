/* Highlights over text. Their areas: see QOX_TextMarkupAnnot.h. */
#ifndef QOX_HIGHLIGHTANNOT_H
#define QOX_HIGHLIGHTANNOT_H

#include "lumosa/QOX_TextMarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Over the whole rectangle; yellow until it gets another colour. */
QOX_Exception QOX_HighlightAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_HighlightAnnot* result);
QOX_Exception QOX_HighlightAnnotCreateFromObj(QOX_Obj dictionary, QOX_HighlightAnnot* result);
QOX_Exception QOX_HighlightAnnotCreateFromAnnot(QOX_Annot annot, QOX_HighlightAnnot* result);

#ifdef __cplusplus
}
#endif

#endif
