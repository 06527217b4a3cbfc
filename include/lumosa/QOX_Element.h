/* Elements: what a page shows, piece by piece. A path, a run of text, an image, a form, or where a group begins or
 * ends.
 *
 * Get them from a reader (QOX_ElementReader.h) or make them with a builder (QOX_ElementBuilder.h). An element belongs
 * to whoever handed it out and is good until the next call that hands one out; so is all that it gives, unless a
 * function says otherwise. What an element of this kind doesn't have is null, 0 or false.
 *
 * Changes to an element hold for what is done with it, such as writing it again, and leave the document as it is.
 */
#ifndef QOX_ELEMENT_H
#define QOX_ELEMENT_H

#include "lumosa/QOX_Matrix2D.h"
#include "lumosa/QOX_Rect.h"
#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

enum QOX_ElementType {
  QOX_ElementNull, /* no element */
  QOX_ElementPath,
  QOX_ElementTextBegin,
  QOX_ElementText,
  QOX_ElementTextNewLine,
  QOX_ElementTextEnd,
  QOX_ElementImage,
  QOX_ElementInlineImage, /* written into the content itself */
  QOX_ElementShading,
  QOX_ElementForm,       /* content of its own, see QOX_ElementReaderFormBegin */
  QOX_ElementGroupBegin, /* saves the graphics state */
  QOX_ElementGroupEnd,   /* restores it */
  QOX_ElementMarkedContentBegin,
  QOX_ElementMarkedContentEnd,
  QOX_ElementMarkedContentPoint
};

/* Every element */

QOX_Exception QOX_ElementGetType(QOX_Element element, int32_t* result);      /* a QOX_ElementType */
QOX_Exception QOX_ElementGetGState(QOX_Element element, QOX_GState* result); /* see QOX_GState.h */
/* From the element's own coordinates to those of the page. */
QOX_Exception QOX_ElementGetCTM(QOX_Element element, QOX_Matrix2D* result);
/* The area that it covers on the page. False, and 0 0 0 0, when it covers none. */
QOX_Exception QOX_ElementGetBBox(QOX_Element element, QOX_Rect* box, bool* result);
/* Whether the layers show that the reader was told about. */
QOX_Exception QOX_ElementIsOCVisible(QOX_Element element, bool* result);
/* The number that ties it to the document's logical structure, or -1; and what it belongs to there, or nulls. */
QOX_Exception QOX_ElementGetStructMCID(QOX_Element element, int32_t* result);
QOX_Exception QOX_ElementGetParentStructElement(QOX_Element element, QOX_SElement* result);

/* Paths
 *
 * One code for each operator; their numbers follow each other in the points:
 *   1 move (x y)   2 line (x y)   3 curve (x1 y1 x2 y2 x3 y3)   5 rectangle (x y width height)   6 close
 * Counts of points are those of the numbers. The setters copy. */

QOX_Exception QOX_ElementGetPathTypes(QOX_Element element, const uint8_t** result);
QOX_Exception QOX_ElementGetPathTypesCount(QOX_Element element, int32_t* result);
QOX_Exception QOX_ElementGetPathPoints(QOX_Element element, const double** result);
QOX_Exception QOX_ElementGetPathPointCount(QOX_Element element, int32_t* result);
QOX_Exception QOX_ElementSetPathTypes(QOX_Element element, const uint8_t* types, int32_t count);
QOX_Exception QOX_ElementSetPathPoints(QOX_Element element, const double* points, int32_t count);

/* What the path is for. Winding: the nonzero rule says what is inside; else it is the even-odd rule. */
QOX_Exception QOX_ElementIsClippingPath(QOX_Element element, bool* result);
QOX_Exception QOX_ElementIsStroked(QOX_Element element, bool* result);
QOX_Exception QOX_ElementIsFilled(QOX_Element element, bool* result);
QOX_Exception QOX_ElementIsWindingFill(QOX_Element element, bool* result);
QOX_Exception QOX_ElementIsClipWindingFill(QOX_Element element, bool* result);
QOX_Exception QOX_ElementSetPathClip(QOX_Element element, bool clip);
QOX_Exception QOX_ElementSetPathStroke(QOX_Element element, bool stroke);
QOX_Exception QOX_ElementSetPathFill(QOX_Element element, bool fill);
QOX_Exception QOX_ElementSetWindingFill(QOX_Element element, bool winding);
QOX_Exception QOX_ElementSetClipWindingFill(QOX_Element element, bool winding);

/* Images, forms and shadings */

QOX_Exception QOX_ElementGetXObject(QOX_Element element, QOX_Obj* result); /* null for an inline image */
/* Free the result with QOX_ShadingDestroy. */
QOX_Exception QOX_ElementGetShading(QOX_Element element, QOX_Shading* result);

/* The decoded samples, and their size in bytes. Free the filter with QOX_FilterDestroy; that of an inline image is good
 * as long as the element. See also QOX_FilterCreateImage2RGBFromElement. */
QOX_Exception QOX_ElementGetImageData(QOX_Element element, QOX_Filter* result);
QOX_Exception QOX_ElementGetImageDataSize(QOX_Element element, int32_t* result);
/* Free it with QOX_ColorSpaceDestroy. */
QOX_Exception QOX_ElementGetImageColorSpace(QOX_Element element, QOX_ColorSpace* result);
QOX_Exception QOX_ElementGetImageWidth(QOX_Element element, int32_t* result);
QOX_Exception QOX_ElementGetImageHeight(QOX_Element element, int32_t* result);
QOX_Exception QOX_ElementGetDecodeArray(QOX_Element element, QOX_Obj* result);
QOX_Exception QOX_ElementGetBitsPerComponent(QOX_Element element, int32_t* result);
QOX_Exception QOX_ElementGetComponentNum(QOX_Element element, int32_t* result);
QOX_Exception QOX_ElementIsImageMask(QOX_Element element, bool* result);
QOX_Exception QOX_ElementIsImageInterpolate(QOX_Element element, bool* result);
QOX_Exception QOX_ElementGetMask(QOX_Element element, QOX_Obj* result); /* a stencil, or the array of a colour key */
/* See QOX_GStateGetRenderingIntent. */
QOX_Exception QOX_ElementGetImageRenderingIntent(QOX_Element element, int32_t* result);

/* Text
 *
 * The data are codes of the font. A character stands where the text matrix and then the CTM take its place to. */

QOX_Exception QOX_ElementGetTextString(QOX_Element element, QOX_UString* result); /* free it with QOX_UStringDestroy */
QOX_Exception QOX_ElementGetTextData(QOX_Element element, const uint8_t** result);
QOX_Exception QOX_ElementGetTextDataSize(QOX_Element element, int32_t* result);
QOX_Exception QOX_ElementGetTextMatrix(QOX_Element element, QOX_Matrix2D* result);
QOX_Exception QOX_ElementHasTextMatrix(QOX_Element element, bool* result); /* it was set for this element */
QOX_Exception QOX_ElementGetTextLength(QOX_Element element, double* result);
/* How far the text is moved back in front, in thousandths of the font size. */
QOX_Exception QOX_ElementGetPosAdjustment(QOX_Element element, double* result);

typedef struct {
  uint32_t char_code;
  double x, y; /* of the glyph's origin */
  const uint8_t* char_data;
  int32_t bytes; /* that the code has, 1 to 4 */
} QOX_CharData;
/* Each item is a QOX_CharData. Free the iterator with QOX_IteratorDestroy; it is good as long as the element. */
QOX_Exception QOX_ElementGetCharIterator(QOX_Element element, QOX_Iterator* result);

/* The data are copied. Places and length are still those of the old text until QOX_ElementUpdateTextMetrics. */
QOX_Exception QOX_ElementSetTextData(QOX_Element element, const uint8_t* data, int32_t size);
QOX_Exception QOX_ElementUpdateTextMetrics(QOX_Element element);
QOX_Exception QOX_ElementSetTextMatrix(QOX_Element element, const QOX_Matrix2D* matrix);
QOX_Exception QOX_ElementSetTextMatrixEntries(QOX_Element element, double a, double b, double c, double d, double h,
                                              double v);
QOX_Exception QOX_ElementSetPosAdjustment(QOX_Element element, double adjustment);

/* New lines: how far from the start of the line before. */
QOX_Exception QOX_ElementGetNewTextLineOffset(QOX_Element element, double* x, double* y);
QOX_Exception QOX_ElementSetNewTextLineOffset(QOX_Element element, double x, double y);

/* Marked content: its tag, which is a name, and its properties, or null. */
QOX_Exception QOX_ElementGetMCTag(QOX_Element element, QOX_Obj* result);
QOX_Exception QOX_ElementGetMCPropertyDict(QOX_Element element, QOX_Obj* result);

#ifdef __cplusplus
}
#endif

#endif
