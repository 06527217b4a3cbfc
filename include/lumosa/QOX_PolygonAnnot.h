/* Polygons on pages. Their corners and more: see QOX_PolyLineAnnot.h. */
#ifndef QOX_POLYGONANNOT_H
#define QOX_POLYGONANNOT_H

#include "lumosa/QOX_MarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* With one corner, in the middle of the rectangle. */
QOX_Exception QOX_PolygonAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_PolygonAnnot* result);
QOX_Exception QOX_PolygonAnnotCreateFromObj(QOX_Obj dictionary, QOX_PolygonAnnot* result);
QOX_Exception QOX_PolygonAnnotCreateFromAnnot(QOX_Annot annot, QOX_PolygonAnnot* result);

#ifdef __cplusplus
}
#endif

#endif
