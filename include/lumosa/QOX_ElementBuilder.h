/* Makes elements, which a writer puts on a page.
 *
 * Every call hands out the same element, so write each before you make the next. The graphics state goes on from one to
 * the next (see QOX_ElementGetGState), but for its transformation. Handles that a function takes stay the caller's.
 */
#ifndef QOX_ELEMENTBUILDER_H
#define QOX_ELEMENTBUILDER_H

#include "lumosa/QOX_Element.h"
#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_ElementBuilderCreate(QOX_ElementBuilder* result);
QOX_Exception QOX_ElementBuilderDestroy(QOX_ElementBuilder builder); /* null is allowed */
QOX_Exception QOX_ElementBuilderReset(QOX_ElementBuilder builder);   /* as it was created */

/* Groups: what changes in the graphics state within one is forgotten at its end. */
QOX_Exception QOX_ElementBuilderCreateGroupBegin(QOX_ElementBuilder builder, QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateGroupEnd(QOX_ElementBuilder builder, QOX_Element* result);

/* Images, which cover the unit square until they are scaled; forms and shadings
 *
 * A stream that is neither an image nor a form gives a QOX_ElementNull. One that doesn't say what it is learns it. */

QOX_Exception QOX_ElementBuilderCreateImage(QOX_ElementBuilder builder, QOX_Image image, QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateImageFromMatrix(QOX_ElementBuilder builder, QOX_Image image,
                                                      const QOX_Matrix2D* matrix, QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateImageScaled(QOX_ElementBuilder builder, QOX_Image image, double x, double y,
                                                  double width, double height, QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateFormFromStream(QOX_ElementBuilder builder, QOX_Obj stream, QOX_Element* result);
/* A new form in the page's document that shows the page, upright at the origin, and the annotations on it. */
QOX_Exception QOX_ElementBuilderCreateFormFromPage(QOX_ElementBuilder builder, QOX_Page page, QOX_Element* result);
/* The same in another document, which gets a copy of the page for it, with its fonts. Before the save,
 * QOX_OptimizerRemoveDuplicateStreams makes one of those that several copies have. */
QOX_Exception QOX_ElementBuilderCreateFormFromDoc(QOX_ElementBuilder builder, QOX_Page page, QOX_PDFDoc doc,
                                                  QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateShading(QOX_ElementBuilder builder, QOX_Shading shading, QOX_Element* result);

/* Text stands between a beginning and an end. It is given in codes of its font: bytes, whatever they mean there, not
 * UTF-8. QOX_Font.h says which codes a font has. A save finishes fonts that embed only what is used of them: create
 * such a font again for text that comes later. */

QOX_Exception QOX_ElementBuilderCreateTextBegin(QOX_ElementBuilder builder, QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateTextBeginWithFont(QOX_ElementBuilder builder, QOX_Font font, double size,
                                                        QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateTextEnd(QOX_ElementBuilder builder, QOX_Element* result);

/* With a font, which later text has as well. */
QOX_Exception QOX_ElementBuilderCreateTextRun(QOX_ElementBuilder builder, const char* text, QOX_Font font, double size,
                                              QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateTextRunWithSize(QOX_ElementBuilder builder, const char* text, uint32_t text_size,
                                                      QOX_Font font, double size, QOX_Element* result);
/* With the font that is set; without one, the result is a QOX_ElementNull. */
QOX_Exception QOX_ElementBuilderCreateNewTextRun(QOX_ElementBuilder builder, const char* text, QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateNewTextRunWithSize(QOX_ElementBuilder builder, const char* text,
                                                         uint32_t text_size, QOX_Element* result);
/* The same two for bytes in a record. Without a font, the first keeps the one that is set. */
typedef struct {
  const uint8_t* data;
  uint32_t size;
} QOX_TextBytes;
QOX_Exception QOX_ElementBuilderCreateTextRunUnsigned(QOX_ElementBuilder builder, const QOX_TextBytes* text,
                                                      QOX_Font font, double size, QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateNewTextRunUnsigned(QOX_ElementBuilder builder, const QOX_TextBytes* text,
                                                         QOX_Element* result);
/* For fonts whose codes are UTF-16 units, such as those that QOX_FontCreateCIDTrueTypeFont makes. */
QOX_Exception QOX_ElementBuilderCreateUnicodeTextRun(QOX_ElementBuilder builder, const QOX_Unicode* text,
                                                     uint32_t length, QOX_Element* result);
/* With the font that has shaped it, which must be set. */
QOX_Exception QOX_ElementBuilderCreateShapedTextRun(QOX_ElementBuilder builder, QOX_ShapedText text,
                                                    QOX_Element* result);

/* From the start of the line: by the leading that is set, or by an offset. */
QOX_Exception QOX_ElementBuilderCreateTextNewLine(QOX_ElementBuilder builder, QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateTextNewLineWithOffset(QOX_ElementBuilder builder, double dx, double dy,
                                                            QOX_Element* result);

/* Paths. They do nothing until they are told to, see QOX_ElementSetPathFill and the like. */

/* Codes and numbers as QOX_Element.h describes them; the first count is that of the numbers. */
QOX_Exception QOX_ElementBuilderCreatePath(QOX_ElementBuilder builder, const double* points, int32_t point_count,
                                           const uint8_t* types, int32_t type_count, QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateRect(QOX_ElementBuilder builder, double x, double y, double width, double height,
                                           QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateEllipse(QOX_ElementBuilder builder, double center_x, double center_y,
                                              double radius_x, double radius_y, QOX_Element* result);

/* In steps */
QOX_Exception QOX_ElementBuilderPathBegin(QOX_ElementBuilder builder);
QOX_Exception QOX_ElementBuilderPathEnd(QOX_ElementBuilder builder, QOX_Element* result);
QOX_Exception QOX_ElementBuilderMoveTo(QOX_ElementBuilder builder, double x, double y);
QOX_Exception QOX_ElementBuilderLineTo(QOX_ElementBuilder builder, double x, double y);
QOX_Exception QOX_ElementBuilderCurveTo(QOX_ElementBuilder builder, double x1, double y1, double x2, double y2,
                                        double x3, double y3);
/* A line to, and then a part of, the ellipse that fills the rectangle. In degrees, from the right upwards. */
QOX_Exception QOX_ElementBuilderArcTo(QOX_ElementBuilder builder, double x, double y, double width, double height,
                                      double start, double extent);
/* An arc as SVG describes it, but that its ellipse is turned by an angle in radians. */
QOX_Exception QOX_ElementBuilderArcTo2(QOX_ElementBuilder builder, double radius_x, double radius_y, double rotation,
                                       bool is_large_arc, bool sweep, double x, double y);
QOX_Exception QOX_ElementBuilderRect(QOX_ElementBuilder builder, double x, double y, double width, double height);
QOX_Exception QOX_ElementBuilderEllipse(QOX_ElementBuilder builder, double center_x, double center_y, double radius_x,
                                        double radius_y);
QOX_Exception QOX_ElementBuilderClosePath(QOX_ElementBuilder builder);

/* Marked content. The properties may be null; they belong to a document, which the page refers to. "Inline" ones are
 * written into the content: fill the new dictionary (QOX_ElementGetMCPropertyDict) before you write the element. */

QOX_Exception QOX_ElementBuilderCreateMarkedContentBegin(QOX_ElementBuilder builder, const char* tag,
                                                         QOX_Obj properties, QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateMarkedContentBeginInlineProperties(QOX_ElementBuilder builder, const char* tag,
                                                                         QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateMarkedContentEnd(QOX_ElementBuilder builder, QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateMarkedContentPoint(QOX_ElementBuilder builder, const char* tag,
                                                         QOX_Obj properties, QOX_Element* result);
QOX_Exception QOX_ElementBuilderCreateMarkedContentPointInlineProperties(QOX_ElementBuilder builder, const char* tag,
                                                                         QOX_Element* result);

#ifdef __cplusplus
}
#endif

#endif
