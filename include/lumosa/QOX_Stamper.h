/* Stamps: a text, a picture or a page that shows on many pages, upright and in the same place as they are displayed.
 *
 *   QOX_StamperCreate(QOX_StamperRelativeScale, 0.5, 0.5, &stamper);
 *   QOX_StamperSetOpacity(stamper, 0.3);
 *   QOX_StamperStampText(stamper, doc, text, pages);
 *   QOX_StamperDestroy(stamper);
 *
 * Distances are in points. A stamper can be used again and again, for any documents. Page numbers that a document
 * doesn't have are passed over.
 */
#ifndef QOX_STAMPER_H
#define QOX_STAMPER_H

#include "lumosa/QOX_ColorPt.h"
#include "lumosa/QOX_Font.h"
#include "lumosa/QOX_Image.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_PageSet.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_StamperBody* QOX_Stamper;

/* How large stamps become, by two numbers. They keep their proportions. */
enum {
  QOX_StamperRelativeScale = 1, /* the largest that fits into these shares of the page's width and height */
  QOX_StamperAbsoluteSize = 2,  /* the same in points */
  QOX_StamperFontSize = 3       /* of a text; the second number says nothing */
};
/* A width or height of 0 doesn't count. When none counts, text has a size of 32, and a sample of a picture is a point.
 */
QOX_Exception QOX_StamperCreate(int32_t size_type, double a, double b, QOX_Stamper* result);
QOX_Exception QOX_StamperDestroy(QOX_Stamper stamper);
QOX_Exception QOX_StamperSetSize(QOX_Stamper stamper, int32_t size_type, double a, double b);

/* Where on the page: -1 is left or at the bottom, 0 in the middle, 1 right or at the top. */
QOX_Exception QOX_StamperSetAlignment(QOX_Stamper stamper, int32_t horizontal, int32_t vertical);
/* How far from there: inwards from an edge, right and up from the middle. With `use_percentage`, 1 is the width or the
 * height of the crop box, before a page is turned. */
QOX_Exception QOX_StamperSetPosition(QOX_Stamper stamper, double horizontal, double vertical, bool use_percentage);
QOX_Exception QOX_StamperSetRotation(QOX_Stamper stamper, double degrees); /* clockwise */
QOX_Exception QOX_StamperSetOpacity(QOX_Stamper stamper, double opacity);  /* 1 unless it is set */

/* Text is black, and in a font that has its letters. One that is set here must live as long as it is used; each stamp
 * in another document takes a copy of it along. */
QOX_Exception QOX_StamperSetFont(QOX_Stamper stamper, QOX_Font font);
QOX_Exception QOX_StamperSetFontColor(QOX_Stamper stamper, const QOX_ColorPt* color); /* RGB */
/* Of short lines beside the widest one: -1 left, 0 centred, 1 right. */
QOX_Exception QOX_StamperSetTextAlignment(QOX_Stamper stamper, int32_t alignment);

/* Stamps lie above what the page shows, or below it; or they are annotations, which users can move and delete. */
QOX_Exception QOX_StamperSetAsBackground(QOX_Stamper stamper, bool background);
QOX_Exception QOX_StamperSetAsAnnotation(QOX_Stamper stamper, bool annotation);
/* Whether viewers show the next stamps there; they do unless this says no. Pictures of pages (QOX_PDFDraw.h) have them
 * in either case. */
QOX_Exception QOX_StamperShowsOnScreen(QOX_Stamper stamper, bool on_screen);
QOX_Exception QOX_StamperShowsOnPrint(QOX_Stamper stamper, bool on_print);

/* A picture or a page may belong to any document. They have no font size. */
QOX_Exception QOX_StamperStampText(QOX_Stamper stamper, QOX_PDFDoc doc, QOX_UString text, QOX_PageSet pages);
QOX_Exception QOX_StamperStampImage(QOX_Stamper stamper, QOX_PDFDoc doc, QOX_Image image, QOX_PageSet pages);
QOX_Exception QOX_StamperStampPage(QOX_Stamper stamper, QOX_PDFDoc doc, QOX_Page page, QOX_PageSet pages);

/* Stamps of any stamper, but for those that are annotations. */
QOX_Exception QOX_StamperHasStamps(QOX_PDFDoc doc, QOX_PageSet pages, bool* result);
QOX_Exception QOX_StamperDeleteStamps(QOX_PDFDoc doc, QOX_PageSet pages);

#ifdef __cplusplus
}
#endif
#endif
