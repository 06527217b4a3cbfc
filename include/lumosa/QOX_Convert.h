/* Files of other kinds as pages of a document, which come behind those that it has. */
#ifndef QOX_CONVERT_H
#define QOX_CONVERT_H

#include "lumosa/QOX_TemplateDocument.h"

#ifdef __cplusplus
extern "C" {
#endif

/* In one call. The document has no new pages when it fails. */

/* A PDF file, a picture or a text file, as the ending of its name tells. */
QOX_Exception QOX_ConvertToPdf(QOX_PDFDoc doc, QOX_UString path);
/* A text file in UTF-8, UTF-16, UTF-32 or Windows-1252. The options may be null, or a dictionary with some of these:
 * the numbers "PageWidth", "PageHeight", "MarginLeft", "MarginTop", "MarginRight", "MarginBottom" (inches), "FontSize"
 * (points) and "LineHeightMultiplier", the string "FontFace", the boolean "UseSourceCodeFormatting", and the string
 * "FileExtension", which tells the kind of a file whose name doesn't. */
QOX_Exception QOX_ConvertFromText(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);

/* A Word document (DOCX), known by its content. The options may be null, or a dictionary with some of these: the
 * numbers "DefaultPageWidth", "DefaultPageHeight", "DefaultMarginLeft", "DefaultMarginTop", "DefaultMarginRight" and
 * "DefaultMarginBottom" (inches) for documents that name none, the strings "Password" and "Locale" (dates of fields
 * that are written in its language stay), and the booleans "DisplayHiddenText", "DisplayChangeTracking"   changes that
 * nobody has accepted yet are marked; true unless told otherwise, "UpdateTableOfContents"   tables of contents are made
 * anew, "HideTotalNumberOfPages"  fields don't show it. With 1 for the number "UpdateDynamicFields", fields show the
 * present properties of the document. The library takes over the filter, also when the call fails. */
QOX_Exception QOX_ConvertOfficeToPdfWithPath(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
QOX_Exception QOX_ConvertOfficeToPdfWithFilter(QOX_PDFDoc doc, QOX_Filter file, QOX_Obj options);
QOX_Exception QOX_ConvertWordToPdf(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
QOX_Exception QOX_ConvertWordToPdfWithFilter(QOX_PDFDoc doc, QOX_Filter file, QOX_Obj options);

/* Step by step: see QOX_DocumentConversion.h. Nothing is converted yet. The kind of the file, a PDF file or a text, is
 * told by the ending of its name or by the option "FileExtension". The library takes over the filter, also when the
 * call fails. The first two add pages to a document, which is not changed by the call; the others make a new one. */
QOX_Exception QOX_ConvertStreamingPdfConversionWithPdfAndPath(const QOX_PDFDoc* doc, QOX_UString path, QOX_Obj options,
                                                              QOX_DocumentConversion* result);
QOX_Exception QOX_ConvertStreamingPdfConversionWithPdfAndFilter(const QOX_PDFDoc* doc, QOX_Filter file, QOX_Obj options,
                                                                QOX_DocumentConversion* result);
QOX_Exception QOX_ConvertStreamingPdfConversionWithPath(QOX_UString path, QOX_Obj options,
                                                        QOX_DocumentConversion* result);
QOX_Exception QOX_ConvertStreamingPdfConversionWithFilter(QOX_Filter file, QOX_Obj options,
                                                          QOX_DocumentConversion* result);
/* The same for a Word document, known by its content, whatever its name is. */
QOX_Exception QOX_ConvertWordToPdfConversion(const QOX_PDFDoc* doc, QOX_UString path, QOX_Obj options,
                                             QOX_DocumentConversion* result);
QOX_Exception QOX_ConvertWordToPdfConversionWithFilter(const QOX_PDFDoc* doc, QOX_Filter file, QOX_Obj options,
                                                       QOX_DocumentConversion* result);

/* A Word document whose text has tags, which data can fill again and again: see QOX_TemplateDocument.h. The options are
 * those of Word documents, and the strings "TemplateLeftDelimiter" and "TemplateRightDelimiter" ("{{" and "}}") and the
 * boolean "TemplateStrictMode" (missing data are an error). */
QOX_Exception QOX_ConvertCreateOfficeTemplateWithPath(QOX_UString path, QOX_Obj options, QOX_TemplateDocument* result);
QOX_Exception QOX_ConvertCreateOfficeTemplateWithFilter(QOX_Filter file, QOX_Obj options, QOX_TemplateDocument* result);

#ifdef __cplusplus
}
#endif

#endif
