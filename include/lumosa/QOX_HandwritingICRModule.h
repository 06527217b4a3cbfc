/* Reads handwriting, and puts its text above it so that it can be searched, selected and copied. It isn't seen.
 *
 * A program of others does this. It isn't part of the library: QOX_LumosaAddResourceSearchPath says where it is.
 *
 * Options may be null: "Pages" is a text such as "2-5". "InclusionZones" and "ExclusionZones" are what is read and what
 * isn't: [[[x1, y1, x2, y2], ...], ...] has a list for each page, or null. */
#ifndef QOX_HANDWRITINGICRMODULE_H
#define QOX_HANDWRITINGICRMODULE_H

#include "lumosa/QOX_PDFDoc.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_HandwritingICRModuleIsModuleAvailable(bool* result);
QOX_Exception QOX_HandwritingICRModuleProcessPDF(QOX_PDFDoc doc, const QOX_OptionBase* options);
QOX_Exception QOX_HandwritingICRModuleProcessPDFWithOptsObj(QOX_PDFDoc doc, QOX_Obj options);

/* The same in two steps: what is read, as JSON, can be changed before it is applied. The caller frees it with
 * QOX_UStringDestroy. */
QOX_Exception QOX_HandwritingICRModuleGetICRJsonFromPDF(QOX_PDFDoc doc, const QOX_OptionBase* options,
                                                        QOX_UString* result);
QOX_Exception QOX_HandwritingICRModuleGetICRJsonFromPDFWithOptsObj(QOX_PDFDoc doc, QOX_Obj options,
                                                                   QOX_UString* result);
QOX_Exception QOX_HandwritingICRModuleApplyICRJsonToPDF(QOX_PDFDoc doc, QOX_UString json); /* needs no program */

#ifdef __cplusplus
}
#endif
#endif
