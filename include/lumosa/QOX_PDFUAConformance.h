/* Makes PDF/UA files, which screen readers can read out. The structured output program (QOX_StructuredOutputModule.h)
 * finds out what is on the pages. Options, all may be missing:
 *
 *   Password             of the file
 *   DefaultLangCode      the language of a document that states none, such as "en-US"
 *   FigureAltTextPrefix  then figures are described by this text and a number
 *   SaveLinearized       the result shows its first page before the rest has arrived
 */
#ifndef QOX_PDFUACONFORMANCE_H
#define QOX_PDFUACONFORMANCE_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_PDFUAConformanceBody* QOX_PDFUAConformance;

QOX_Exception QOX_PDFUAConformanceCreate(QOX_PDFUAConformance* result);
QOX_Exception QOX_PDFUAConformanceDestroy(QOX_PDFUAConformance conformance); /* Null is allowed. */
/* The options may be null. */
QOX_Exception QOX_PDFUAConformanceAutoConvert(QOX_PDFUAConformance conformance, QOX_UString path, QOX_UString to,
                                              const QOX_OptionBase* options);

#ifdef __cplusplus
}
#endif

#endif
