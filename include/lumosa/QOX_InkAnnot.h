/* Drawings by hand: strokes, each of many points. */
#ifndef QOX_INKANNOT_H
#define QOX_INKANNOT_H

#include "lumosa/QOX_MarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Red, and empty */
QOX_Exception QOX_InkAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_InkAnnot* result);
QOX_Exception QOX_InkAnnotCreateFromObj(QOX_Obj dictionary, QOX_InkAnnot* result);
QOX_Exception QOX_InkAnnotCreateFromAnnot(QOX_Annot annot, QOX_InkAnnot* result);

QOX_Exception QOX_InkAnnotGetPathCount(QOX_InkAnnot annot, uint32_t* result);
QOX_Exception QOX_InkAnnotGetPointCount(QOX_InkAnnot annot, uint32_t path, uint32_t* result);
QOX_Exception QOX_InkAnnotGetPoint(QOX_InkAnnot annot, uint32_t path, uint32_t index, QOX_Point* result);
/* Strokes that are missing before it are empty, points are at the origin. */
QOX_Exception QOX_InkAnnotSetPoint(QOX_InkAnnot annot, uint32_t path, uint32_t index, const QOX_Point* point);
/* Takes away what a rubber touches on its way between two points; the appearance stays until it is refreshed. True when
 * there was anything to erase. */
QOX_Exception QOX_InkAnnotErase(QOX_InkAnnot annot, const QOX_Point* from, const QOX_Point* to, double width,
                                bool* result);
/* Whether it is drawn with a highlighter, not with a pen. */
QOX_Exception QOX_InkAnnotGetHighlightIntent(QOX_InkAnnot annot, bool* result);
QOX_Exception QOX_InkAnnotSetHighlightIntent(QOX_InkAnnot annot, bool value);

#ifdef __cplusplus
}
#endif

#endif
