/* Documents that are built of paragraphs and become pages in one call.
 *
 * These have text, lists and tables. For reports with pictures, headings or running titles, see QOX_TemplateDocument.h.
 *
 * The elements of a document belong to it: their handles are good until the document is destroyed. All lengths are in
 * points, 72 an inch. */
#ifndef QOX_FLOWDOCUMENT_H
#define QOX_FLOWDOCUMENT_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_FlowDocumentCreate(QOX_FlowDocument* result);
QOX_Exception QOX_FlowDocumentDestroy(QOX_FlowDocument doc); /* null is allowed */

/* 612 x 792 with margins of 72, unless they are set. */
QOX_Exception QOX_FlowDocumentSetDefaultPageSize(QOX_FlowDocument doc, double width, double height);
QOX_Exception QOX_FlowDocumentSetDefaultMargins(QOX_FlowDocument doc, double left, double top, double right,
                                                double bottom);

/* At the end of the document. */
QOX_Exception QOX_FlowDocumentAddParagraph(QOX_FlowDocument doc, QOX_Paragraph* result);
QOX_Exception QOX_FlowDocumentAddParagraphWithText(QOX_FlowDocument doc, QOX_UString text, QOX_Paragraph* result);
QOX_Exception QOX_FlowDocumentAddList(QOX_FlowDocument doc, QOX_List* result);
QOX_Exception QOX_FlowDocumentAddTable(QOX_FlowDocument doc, QOX_Table* result);
/* The node that holds all of them. */
QOX_Exception QOX_FlowDocumentGetBody(QOX_FlowDocument doc, QOX_ContentNode* result);

/* A new document, which the caller frees with QOX_PDFDocDestroy. */
QOX_Exception QOX_FlowDocumentPaginateToPDF(QOX_FlowDocument doc, QOX_PDFDoc* result);

#ifdef __cplusplus
}
#endif

#endif
