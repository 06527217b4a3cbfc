/* Rectangles on pages. */
#ifndef QOX_SQUAREANNOT_H
#define QOX_SQUAREANNOT_H

#include "lumosa/QOX_MarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* With a red border. */
QOX_Exception QOX_SquareAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_SquareAnnot* result);
QOX_Exception QOX_SquareAnnotCreateFromObj(QOX_Obj dictionary, QOX_SquareAnnot* result);
QOX_Exception QOX_SquareAnnotCreateFromAnnot(QOX_Annot annot, QOX_SquareAnnot* result);

/* These do the same as those of QOX_MarkupAnnot.h. */
QOX_Exception QOX_SquareAnnotGetInteriorColor(QOX_SquareAnnot annot, QOX_ColorPt* result);
/* In PDF an interior colour has 0, 1, 3 or 4 components, for none, grey, RGB and CMYK, so this
   count tells how to read the colour from QOX_SquareAnnotGetInteriorColor. */
QOX_Exception QOX_SquareAnnotGetInteriorColorCompNum(QOX_SquareAnnot annot, int32_t* result);
QOX_Exception QOX_SquareAnnotSetInteriorColorDefault(QOX_SquareAnnot annot, const QOX_ColorPt* rgb);
/* The count has to suit the colour's space, for instance 1 for grey or 4 for CMYK; the call above
   needs none because its colour is RGB. */
QOX_Exception QOX_SquareAnnotSetInteriorColor(QOX_SquareAnnot annot, const QOX_ColorPt* color,
                                              uint32_t component_count);
QOX_Exception QOX_SquareAnnotGetContentRect(QOX_SquareAnnot annot, QOX_Rect* result);
QOX_Exception QOX_SquareAnnotSetContentRect(QOX_SquareAnnot annot, const QOX_Rect* rect);
/* Four distances inwards from the sides of the annotation's rectangle, not two corners, although a
   QOX_Rect carries them. */
QOX_Exception QOX_SquareAnnotGetPadding(QOX_SquareAnnot annot, QOX_Rect* result);
QOX_Exception QOX_SquareAnnotSetPadding(QOX_SquareAnnot annot, const QOX_Rect* padding);

#ifdef __cplusplus
}
#endif

#endif
