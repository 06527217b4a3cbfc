/* Checks files for PDF/A, the profiles of PDF for archives, and makes them conform:
 *
 *   QOX_OptionBase options = {"{\"Conformance\": 4}", QOX_OptionJSON};
 *   QOX_PDFAComplianceCreateFromFileWithOptions(true, path, &options, &compliance);
 *   QOX_PDFAComplianceSaveAsFromFileName(compliance, new_path, false);
 *   QOX_PDFAComplianceDestroy(compliance);
 *
 * The whole work is done when the object is made. Then it tells what was wrong with the file: each kind of error once,
 * by its code, with the numbers of the objects concerned. The report is the same when the file was converted: check the
 * result to learn what is left.
 *
 * The options are:
 *
 *   Password        of an encrypted file
 *   Conformance     the level, as below; 2 when it isn't given
 *   MaxRefObjs      how many object numbers are kept for an error: 10, or 0 for all
 *   FirstStop       true: a check ends with the first error
 *   Flatten         true: pages with transparency, which PDF/A-1 doesn't have, become pictures with text. Without it,
 *                   only what is transparent changes: it gets the colours that it shows, or a picture takes its place
 *   Dpi             the resolution of these pictures, 300
 *   DefaultLangCode the language of a document that states none
 *   StructureData   what is on the pages, as JSON text: a conversion gives the document tags from it
 *   FigureAltTextPrefix  then figures are described by this text and a number
 */
#ifndef QOX_PDFACOMPLIANCE_H
#define QOX_PDFACOMPLIANCE_H

#include "lumosa/QOX_PDFDoc.h"

#ifdef __cplusplus
extern "C" {
#endif

enum {
  QOX_PDFANone = 0,
  QOX_PDFA1a = 1,
  QOX_PDFA1b = 2,
  QOX_PDFA2a = 3,
  QOX_PDFA2b = 4,
  QOX_PDFA2u = 5,
  QOX_PDFA3a = 6,
  QOX_PDFA3b = 7,
  QOX_PDFA3u = 8,
  QOX_PDFA4 = 9,
  QOX_PDFA4e = 10,
  QOX_PDFA4f = 11,
  QOX_PDFUA1 = 12 /* for readers with bad eyes */
};

typedef struct QOX_PDFAComplianceBody* QOX_PDFACompliance;

/* With `convert`, the document is mended; else only checked. The password may be null. The list of error codes has no
 * effect. */
QOX_Exception QOX_PDFAComplianceCreateFromFile(bool convert, QOX_UString path, const char* password,
                                               uint32_t conformance, const int32_t* error_codes, int32_t code_count,
                                               uint32_t max_ref_objs, bool first_stop, QOX_PDFACompliance* result);
QOX_Exception QOX_PDFAComplianceCreateFromBuffer(bool convert, const uint8_t* buffer, int32_t size,
                                                 const char* password, uint32_t conformance,
                                                 const int32_t* error_codes, int32_t code_count, uint32_t max_ref_objs,
                                                 bool first_stop, QOX_PDFACompliance* result);
QOX_Exception QOX_PDFAComplianceCreateFromFileWithOptions(bool convert, QOX_UString path, const QOX_OptionBase* options,
                                                          QOX_PDFACompliance* result);
QOX_Exception QOX_PDFAComplianceCreateFromBufferWithOptions(bool convert, const uint8_t* buffer, int32_t size,
                                                            const QOX_OptionBase* options, QOX_PDFACompliance* result);
QOX_Exception QOX_PDFAComplianceDestroy(QOX_PDFACompliance compliance);

/* Errors by their codes, in ascending order; an index that is too high is an error. */
QOX_Exception QOX_PDFAComplianceGetErrorCount(QOX_PDFACompliance compliance, uint32_t* result);
QOX_Exception QOX_PDFAComplianceGetError(QOX_PDFACompliance compliance, int32_t index, int32_t* result);
/* The objects that an error concerns, in ascending order; 0 for an index that is too high. */
QOX_Exception QOX_PDFAComplianceGetRefObjCount(QOX_PDFACompliance compliance, int32_t code, uint32_t* result);
QOX_Exception QOX_PDFAComplianceGetRefObj(QOX_PDFACompliance compliance, int32_t code, int32_t index, uint32_t* result);
/* The text belongs to the library. It is "Bad id" for a number that is no code. */
QOX_Exception QOX_PDFAComplianceGetPDFAErrorMessage(uint32_t code, const char** result);

QOX_Exception QOX_PDFAComplianceSaveAsFromFileName(QOX_PDFACompliance compliance, QOX_UString path, bool linearize);
/* The bytes belong to the object, until its next save. */
QOX_Exception QOX_PDFAComplianceSaveAsFromBuffer(QOX_PDFACompliance compliance, const uint8_t** data, uint64_t* size,
                                                 bool linearize);

/* The level that a document claims to have; nobody checks whether it does. */
QOX_Exception QOX_PDFAComplianceGetDeclaredConformance(QOX_PDFDoc doc, uint32_t* result);

#ifdef __cplusplus
}
#endif
#endif
