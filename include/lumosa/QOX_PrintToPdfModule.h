/* Files of any kind as pages: a program of others prints them to PDF.
 *
 * It isn't part of the library: QOX_LumosaAddResourceSearchPath says where it is.
 *
 * Options may be null: the numbers "page-width", "page-height", "horizontal-page-margin" and "vertical-page-margin" in
 * points, and "page-orientation", which is "portrait" or "landscape". */
#ifndef QOX_PRINTTOPDFMODULE_H
#define QOX_PRINTTOPDFMODULE_H

#include "lumosa/QOX_PDFDoc.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef QOX_OptionBase QOX_OptionsArg; /* another name, which programs may have */

QOX_Exception QOX_PrintToPdfModuleIsModuleAvailable(bool* result);
/* Appends the pages. */
QOX_Exception QOX_PrintToPdfModulePrintToPdf(QOX_PDFDoc doc, QOX_UString path, const QOX_OptionBase* options);
QOX_Exception QOX_PrintToPdfModulePrintToPdfWithOptsObj(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);

#ifdef __cplusplus
}
#endif
#endif
