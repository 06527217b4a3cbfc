/* Conversions that their caller drives: to the end in one call, or page by page. QOX_Convert.h makes them.
 *
 * While one thread converts, others may call these functions of the same conversion: ...CancelConversion,
 * ...IsCancelled, ...GetProgress, ...GetProgressLabel and ...GetNumConvertedPages. Texts are new strings, which the
 * caller frees with QOX_UStringDestroy. */
#ifndef QOX_DOCUMENTCONVERSION_H
#define QOX_DOCUMENTCONVERSION_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

enum QOX_ConversionStatus {
  QOX_ConversionFinished,
  QOX_ConversionIncomplete, /* also for one that was cancelled */
  QOX_ConversionFailed      /* the document keeps the pages that it has got */
};

/* Converts all pages that are left. The second function fails when the conversion does. */
QOX_Exception QOX_DocumentConversionTryConvert(QOX_DocumentConversion conversion, uint32_t* status);
QOX_Exception QOX_DocumentConversionConvert(QOX_DocumentConversion conversion);
QOX_Exception QOX_DocumentConversionConvertNextPage(QOX_DocumentConversion conversion);
QOX_Exception QOX_DocumentConversionCancelConversion(QOX_DocumentConversion conversion);

/* The document with one more reference, which the caller drops with QOX_PDFDocDestroy. */
QOX_Exception QOX_DocumentConversionGetDoc(QOX_DocumentConversion conversion, QOX_PDFDoc* result);

QOX_Exception QOX_DocumentConversionGetConversionStatus(QOX_DocumentConversion conversion, uint32_t* result);
QOX_Exception QOX_DocumentConversionIsCancelled(QOX_DocumentConversion conversion, bool* result);
QOX_Exception QOX_DocumentConversionHasProgressTracking(QOX_DocumentConversion conversion, bool* result);
QOX_Exception QOX_DocumentConversionGetProgress(QOX_DocumentConversion conversion, double* result); /* 0 to 1 */
QOX_Exception QOX_DocumentConversionGetProgressLabel(QOX_DocumentConversion conversion, QOX_UString* result);
QOX_Exception QOX_DocumentConversionGetNumConvertedPages(QOX_DocumentConversion conversion, uint32_t* result);
QOX_Exception QOX_DocumentConversionGetErrorString(QOX_DocumentConversion conversion, QOX_UString* result);
QOX_Exception QOX_DocumentConversionGetNumWarnings(QOX_DocumentConversion conversion, uint32_t* result);
/* Empty when there is no warning with this number. UINT32_MAX stands for all that went wrong and where
 * the time went, as JSON. */
QOX_Exception QOX_DocumentConversionGetWarningString(QOX_DocumentConversion conversion, uint32_t index,
                                                     QOX_UString* result);

/* Workbooks become pages sheet by sheet; other files have no sheets. The first function names that of the last page,
 * the second one counts the cells of the first sheet that has no page yet (0: there is none), and the third one leaves
 * that sheet out. A workbook of which all sheets are left out is a conversion that fails. */
QOX_Exception QOX_DocumentConversionGetCurrentExcelSheetName(QOX_DocumentConversion conversion, QOX_UString* result);
QOX_Exception QOX_DocumentConversionGetNextExcelSheetCellCount(QOX_DocumentConversion conversion, uint32_t* result);
QOX_Exception QOX_DocumentConversionSkipNextExcelSheet(QOX_DocumentConversion conversion);

/* One more reference to the same conversion; each is dropped with QOX_DocumentConversionDestroy. Null stays null. */
QOX_Exception QOX_DocumentConversionCopyCtor(QOX_DocumentConversion conversion, QOX_DocumentConversion* result);
QOX_Exception QOX_DocumentConversionAssign(QOX_DocumentConversion from, QOX_DocumentConversion* to);
QOX_Exception QOX_DocumentConversionDestroy(QOX_DocumentConversion conversion);

#ifdef __cplusplus
}
#endif

#endif
