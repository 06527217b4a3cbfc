/* Gives the text of a document to translators, as XLIFF, and puts the translation into its place. It keeps the look of
 * paragraphs, and of words that look different or are links.
 *
 *   QOX_OptionBase options = {"{\"Pages\": \"1-3\", \"SourceLanguage\": \"en\"}", QOX_OptionJSON};
 *   QOX_TransPDFExtractXLIFF(doc, path, &options);
 *   QOX_TransPDFApplyXLIFF(doc, translated, NULL);
 *
 * Options for extracting:
 *
 *   Pages           such as "1-2,5,8-"; without it, all
 *   XLIFFVersion    2: XLIFF 2.0. Otherwise 1.2
 *   SourceLanguage  that of the document, which keeps it and believes the first one; without it, "en"
 *
 * A translation finds its paragraph by its source, so the document may be a fresh copy. Those that find none, and those
 * with letters that no font has, are passed over; when that is all of them, it is an error. After an error, nothing has
 * changed. Filters stay the caller's.
 */
#ifndef QOX_TRANSPDF_H
#define QOX_TRANSPDF_H

#include "lumosa/QOX_PDFDoc.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_TransPDFExtractXLIFF(QOX_PDFDoc doc, QOX_UString to, const QOX_OptionBase* options);
QOX_Exception QOX_TransPDFExtractXLIFFWithOptsObj(QOX_PDFDoc doc, QOX_UString to, QOX_Obj options);
QOX_Exception QOX_TransPDFExtractXLIFFWithFilter(QOX_PDFDoc doc, QOX_Filter to, const QOX_OptionBase* options);
QOX_Exception QOX_TransPDFExtractXLIFFWithFilterWithOptsObj(QOX_PDFDoc doc, QOX_Filter to, QOX_Obj options);

QOX_Exception QOX_TransPDFApplyXLIFF(QOX_PDFDoc doc, QOX_UString from, const QOX_OptionBase* options);
QOX_Exception QOX_TransPDFApplyXLIFFWithOptsObj(QOX_PDFDoc doc, QOX_UString from, QOX_Obj options);
QOX_Exception QOX_TransPDFApplyXLIFFWithFilter(QOX_PDFDoc doc, QOX_Filter from, const QOX_OptionBase* options);
QOX_Exception QOX_TransPDFApplyXLIFFWithFilterWithOptsObj(QOX_PDFDoc doc, QOX_Filter from, QOX_Obj options);

#ifdef __cplusplus
}
#endif
#endif
