/* Ellipses on pages. */
#ifndef QOX_CIRCLEANNOT_H
#define QOX_CIRCLEANNOT_H

#include "lumosa/QOX_MarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* With a red border. */
QOX_Exception QOX_CircleAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_CircleAnnot* result);
QOX_Exception QOX_CircleAnnotCreateFromObj(QOX_Obj dictionary, QOX_CircleAnnot* result);
/* To the compiler QOX_CircleAnnot and QOX_Annot are one type, so it won't notice an annotation of
   another kind here. */
QOX_Exception QOX_CircleAnnotCreateFromAnnot(QOX_Annot annot, QOX_CircleAnnot* result);

/* These do the same as those of QOX_MarkupAnnot.h. */
QOX_Exception QOX_CircleAnnotGetInteriorColor(QOX_CircleAnnot annot, QOX_ColorPt* result);
/* Read this along with the colour, as a QOX_ColorPt doesn't record how many of its components
   count. */
QOX_Exception QOX_CircleAnnotGetInteriorColorCompNum(QOX_CircleAnnot annot, int32_t* result);
QOX_Exception QOX_CircleAnnotSetInteriorColorDefault(QOX_CircleAnnot annot, const QOX_ColorPt* rgb);
/* The count decides what the numbers mean: 1 0 0 is red with a count of 3, but white with 1, where
   only the first is gray. */
QOX_Exception QOX_CircleAnnotSetInteriorColor(QOX_CircleAnnot annot, const QOX_ColorPt* color,
                                              uint32_t component_count);
QOX_Exception QOX_CircleAnnotGetContentRect(QOX_CircleAnnot annot, QOX_Rect* result);
QOX_Exception QOX_CircleAnnotSetContentRect(QOX_CircleAnnot annot, const QOX_Rect* rect);
QOX_Exception QOX_CircleAnnotGetPadding(QOX_CircleAnnot annot, QOX_Rect* result);
QOX_Exception QOX_CircleAnnotSetPadding(QOX_CircleAnnot annot, const QOX_Rect* padding);

#ifdef __cplusplus
}
#endif

#endif
