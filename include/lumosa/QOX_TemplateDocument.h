/* Word documents and workbooks whose text has tags, and the pages or Word files that they become with data in their
 * places. QOX_Convert.h makes them.
 *
 *   {{name}}  {{customer.address.city}}  {{format_date(due, "d mmmm yyyy")}}
 *   {{loop items}} {{price}} {{endloop}}          repeats text, paragraphs, items of a list or rows of a table
 *   {{if paid}} ... {{else}} ... {{endif}}        also with not(x), empty(array) and equal(x, "text")
 *
 * The data are a JSON object. The value of a tag is a text, or an object with one of these: "text", "text_lines" (an
 * array of texts), "markdown", "image_url" (with "width" and "height", or "size"), and in tables "table_cells" or
 * "insert_rows" (an array of rows, each an array of values). Sizes of pictures are in points. Repeated rows look like
 * the one in the template, also where the table's style has bands. In a workbook, each sheet is a table: a loop begins in
 * the first column and ends in the last cell of a row that shows something.
 *
 * Only QOX_TemplateDocumentCancelConversion may be called while another thread uses the same template. Texts are new
 * strings, which the caller frees with QOX_UStringDestroy. */
#ifndef QOX_TEMPLATEDOCUMENT_H
#define QOX_TEMPLATEDOCUMENT_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_TemplateDocumentBody* QOX_TemplateDocument;

/* A new document, which the caller drops with QOX_PDFDocDestroy. Without tags in the text, it is an error. */
QOX_Exception QOX_TemplateDocumentFillTemplateJson(QOX_TemplateDocument document, QOX_UString json, QOX_PDFDoc* result);
/* The same as a Word file (DOCX), which looks and edits like the template: all that has no tag in it stays as it was. Other
 * templates than DOCX files are an error. An existing file at the path, which may be the template, is replaced when all
 * is written; after an error it is as it was. */
QOX_Exception QOX_TemplateDocumentFillTemplateJsonToOffice(QOX_TemplateDocument document, QOX_UString json,
                                                           QOX_UString path);
/* The filter stays the caller's. */
QOX_Exception QOX_TemplateDocumentFillTemplateJsonToOfficeWithFilter(QOX_TemplateDocument document, QOX_UString json,
                                                                     QOX_Filter output);
/* What data the tags ask for, as JSON. */
QOX_Exception QOX_TemplateDocumentGetTemplateKeysJson(QOX_TemplateDocument document, QOX_UString* result);

/* Of the last filling. The status is one of QOX_ConversionStatus: incomplete before the first one. */
QOX_Exception QOX_TemplateDocumentGetConversionStatus(QOX_TemplateDocument document, int32_t* result);
QOX_Exception QOX_TemplateDocumentGetErrorString(QOX_TemplateDocument document, QOX_UString* result);
QOX_Exception QOX_TemplateDocumentGetNumWarnings(QOX_TemplateDocument document, int32_t* result);
/* Empty when there is no warning with this number. -1 stands for all that went wrong, as JSON. */
QOX_Exception QOX_TemplateDocumentGetWarningString(QOX_TemplateDocument document, int32_t index, QOX_UString* result);

/* A template that was cancelled makes no more pages. */
QOX_Exception QOX_TemplateDocumentCancelConversion(QOX_TemplateDocument document);
QOX_Exception QOX_TemplateDocumentIsCancelled(QOX_TemplateDocument document, bool* result);

/* One more reference to the same template; each is dropped with QOX_TemplateDocumentDestroy. Null stays null. */
QOX_Exception QOX_TemplateDocumentCopyCtor(QOX_TemplateDocument document, QOX_TemplateDocument* result);
QOX_Exception QOX_TemplateDocumentAssign(QOX_TemplateDocument from, QOX_TemplateDocument* to);
QOX_Exception QOX_TemplateDocumentDestroy(QOX_TemplateDocument document);

#ifdef __cplusplus
}
#endif

#endif
