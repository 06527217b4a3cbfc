/* Tables, form fields, keys with their values, the structure and the kind of documents, as JSON or as workbooks.
 *
 * Programs of others find them. They aren't part of the library: QOX_LumosaAddResourceSearchPath says where they are.
 *
 * Options may be null:
 *
 *   Pages                       such as "2-5"; without it, all
 *   PDFPassword                 other users of this computer can see it while the program runs
 *   Language                    of tables and structures: "eng,deu"
 *   InclusionZones              what is looked at for any keys: [[[x1, y1, x2, y2], ...], ...] has a list for each
 *                               page, or null
 *   ExclusionZones              what isn't
 *   DetectEmptyFields           true: keys without a value, too
 *   MinimumConfidenceThreshold  of classes
 *
 * and of structures, each true or false: DeepLearningAssist, NeverOCR, KeepInvisibleText, TextRecoveryNSE. */
#ifndef QOX_DATAEXTRACTIONMODULE_H
#define QOX_DATAEXTRACTIONMODULE_H

#include "lumosa/QOX_PDFDoc.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef enum QOX_DataExtractionEngine {
  QOX_DataExtractionTabular,
  QOX_DataExtractionForm, /* the fields of a form that is only drawn */
  QOX_DataExtractionDocStructure,
  QOX_DataExtractionFormKeyValue,
  QOX_DataExtractionGenericKeyValue,
  QOX_DataExtractionDocClassification
} QOX_DataExtractionEngine;

QOX_Exception QOX_DataExtractionModuleIsModuleAvailable(QOX_DataExtractionEngine engine, bool* result);

/* From a PDF file. The caller frees the text with QOX_UStringDestroy. */
QOX_Exception QOX_DataExtractionModuleExtractDataAsString(QOX_UString path, QOX_DataExtractionEngine engine,
                                                          const QOX_OptionBase* options, QOX_UString* result);
QOX_Exception QOX_DataExtractionModuleExtractDataAsStringWithOptsObj(QOX_UString path, QOX_DataExtractionEngine engine,
                                                                     QOX_Obj options, QOX_UString* result);
/* Into a file. An old one stays when this fails. */
QOX_Exception QOX_DataExtractionModuleExtractData(QOX_UString path, QOX_UString to, QOX_DataExtractionEngine engine,
                                                  const QOX_OptionBase* options);
QOX_Exception QOX_DataExtractionModuleExtractDataWithOptsObj(QOX_UString path, QOX_UString to,
                                                             QOX_DataExtractionEngine engine, QOX_Obj options);

/* The tables of a PDF file as an XLSX file. A filter is at its beginning then. */
QOX_Exception QOX_DataExtractionModuleExtractToXLSX(QOX_UString path, QOX_UString to, const QOX_OptionBase* options);
QOX_Exception QOX_DataExtractionModuleExtractToXLSXWithOptsObj(QOX_UString path, QOX_UString to, QOX_Obj options);
QOX_Exception QOX_DataExtractionModuleExtractToXLSXWithFilter(QOX_UString path, QOX_Filter to,
                                                              const QOX_OptionBase* options);
QOX_Exception QOX_DataExtractionModuleExtractToXLSXWithFilterAndOptsObj(QOX_UString path, QOX_Filter to,
                                                                        QOX_Obj options);

/* Puts form fields where a form has lines and boxes for them. Two more options: "FormExtractionEngine" is "Form" or
 * "FormKeyValue"; "OverlappingFormFieldBehavior" is "KeepNew" or "KeepOld", where the document has fields already. */
QOX_Exception QOX_DataExtractionModuleDetectAndAddFormFieldsToPDF(QOX_PDFDoc doc, const QOX_OptionBase* options);
QOX_Exception QOX_DataExtractionModuleDetectAndAddFormFieldsToPDFWithOptsObj(QOX_PDFDoc doc, QOX_Obj options);

#ifdef __cplusplus
}
#endif
#endif
