/* Chains of lines on pages. The functions serve polygons, too. */
#ifndef QOX_POLYLINEANNOT_H
#define QOX_POLYLINEANNOT_H

#include "lumosa/QOX_MarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Values follow from the order, 0 to 3, and compiled callers hold them as numbers: a new intent
   put before QOX_PolyLineUnknownIntent would change its 3. In PDF, QOX_PolyLineDimension is for
   open chains, and the two with Polygon in their names are for polygons. */
typedef enum QOX_PolyLineIntent {
  QOX_PolyLinePolygonCloud,
  QOX_PolyLineDimension,
  QOX_PolyLinePolygonDimension,
  QOX_PolyLineUnknownIntent
} QOX_PolyLineIntent;

/* With one corner, at that of the rectangle. */
QOX_Exception QOX_PolyLineAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_PolyLineAnnot* result);
QOX_Exception QOX_PolyLineAnnotCreateFromObj(QOX_Obj dictionary, QOX_PolyLineAnnot* result);
QOX_Exception QOX_PolyLineAnnotCreateFromAnnot(QOX_Annot annot, QOX_PolyLineAnnot* result);

/* One call of QOX_PolyLineAnnotSetVertex can raise this by more than one, since it also fills in
   the missing corners before its index. */
QOX_Exception QOX_PolyLineAnnotGetVertexCount(QOX_PolyLineAnnot annot, uint32_t* result);
QOX_Exception QOX_PolyLineAnnotGetVertex(QOX_PolyLineAnnot annot, uint32_t index, QOX_Point* result);
/* Corners that are missing before it are at the origin. */
QOX_Exception QOX_PolyLineAnnotSetVertex(QOX_PolyLineAnnot annot, uint32_t index, const QOX_Point* point);
/* Line endings have a meaning in PDF for open chains only: a polygon is closed and has no ends. */
QOX_Exception QOX_PolyLineAnnotGetStartStyle(QOX_PolyLineAnnot annot, QOX_LineEndingStyle* result);
QOX_Exception QOX_PolyLineAnnotSetStartStyle(QOX_PolyLineAnnot annot, QOX_LineEndingStyle style);
QOX_Exception QOX_PolyLineAnnotGetEndStyle(QOX_PolyLineAnnot annot, QOX_LineEndingStyle* result);
QOX_Exception QOX_PolyLineAnnotSetEndStyle(QOX_PolyLineAnnot annot, QOX_LineEndingStyle style);
QOX_Exception QOX_PolyLineAnnotGetIntentName(QOX_PolyLineAnnot annot, QOX_PolyLineIntent* result);
QOX_Exception QOX_PolyLineAnnotSetIntentName(QOX_PolyLineAnnot annot, QOX_PolyLineIntent intent);

#ifdef __cplusplus
}
#endif

#endif
