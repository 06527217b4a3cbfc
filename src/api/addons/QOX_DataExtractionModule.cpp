/*
 * Lets C callers extract data from PDF files as a string, a file or a workbook, and add detected
 * form fields to an open document. Each call unwraps its handles and options inside Guard and
 * passes them on to the functions of PDF. The extractions start from a path, while the detection
 * of fields takes a document. The variants with an options object only build a record and forward
 * it.
 */
#include "lumosa/QOX_DataExtractionModule.h"

#include "addons/extract/DataExtraction.h"
#include "api/frame/OptionRecord.h"
#include "api/frame/SameValues.h"
#include "api/pdfdoc/Doc.h"

using namespace qox;
using namespace qox::api;
using PDF::DataKind;

// The functions below cast the engine straight to DataKind, which is right only while both enums
// have the same values. A change to one of them stops the build here instead of choosing another
// kind of data at run time.
static_assert(SameValues({QOX_DataExtractionTabular, QOX_DataExtractionForm, QOX_DataExtractionDocStructure,
                          QOX_DataExtractionFormKeyValue, QOX_DataExtractionGenericKeyValue,
                          QOX_DataExtractionDocClassification},
                         {DataKind::tables, DataKind::fields, DataKind::structure, DataKind::form_keys,
                          DataKind::any_keys, DataKind::classes}));

QOX_Exception QOX_DataExtractionModuleIsModuleAvailable(QOX_DataExtractionEngine engine, bool* result) {
  // Asks for one engine at a time, as the answer may differ between kinds of data.
  return Guard([&] { *result = PDF::CanExtract(static_cast<DataKind>(engine)); });
}

QOX_Exception QOX_DataExtractionModuleExtractDataAsString(QOX_UString path, QOX_DataExtractionEngine engine,
                                                          const QOX_OptionBase* options, QOX_UString* result) {
  return Guard([&] {
    // The data is complete before the handle is made, so when the extraction throws, the result
    // isn't written.
    const std::string data = PDF::ExtractData(Text(path), static_cast<DataKind>(engine), *ReadOptions(options));
    *result = NewHandle(UString(StringRef(data)));
  });
}
QOX_Exception QOX_DataExtractionModuleExtractDataAsStringWithOptsObj(QOX_UString path, QOX_DataExtractionEngine engine,
                                                                     QOX_Obj options, QOX_UString* result) {
  // Marks the object as a dictionary of options, which is how ReadOptions learns what the record
  // holds.
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_DataExtractionModuleExtractDataAsString(path, engine, &record, result);
}
QOX_Exception QOX_DataExtractionModuleExtractData(QOX_UString path, QOX_UString to, QOX_DataExtractionEngine engine,
                                                  const QOX_OptionBase* options) {
  // With a second path, ExtractData writes to that file, and no string goes back to the caller.
  return Guard([&] { PDF::ExtractData(Text(path), Text(to), static_cast<DataKind>(engine), *ReadOptions(options)); });
}
QOX_Exception QOX_DataExtractionModuleExtractDataWithOptsObj(QOX_UString path, QOX_UString to,
                                                             QOX_DataExtractionEngine engine, QOX_Obj options) {
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_DataExtractionModuleExtractData(path, to, engine, &record);
}

QOX_Exception QOX_DataExtractionModuleExtractToXLSX(QOX_UString path, QOX_UString to, const QOX_OptionBase* options) {
  // A workbook has no engine to choose, unlike the other extractions.
  return Guard([&] { PDF::ExtractWorkbook(Text(path), Text(to), *ReadOptions(options)); });
}
QOX_Exception QOX_DataExtractionModuleExtractToXLSXWithOptsObj(QOX_UString path, QOX_UString to, QOX_Obj options) {
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_DataExtractionModuleExtractToXLSX(path, to, &record);
}
QOX_Exception QOX_DataExtractionModuleExtractToXLSXWithFilter(QOX_UString path, QOX_Filter to,
                                                              const QOX_OptionBase* options) {
  // Differs from the version with a path only in its target: the workbook goes to the filter that
  // the caller supplies.
  return Guard([&] { PDF::ExtractWorkbook(Text(path), Unwrap<Filters::Filter>(to), *ReadOptions(options)); });
}
QOX_Exception QOX_DataExtractionModuleExtractToXLSXWithFilterAndOptsObj(QOX_UString path, QOX_Filter to,
                                                                        QOX_Obj options) {
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_DataExtractionModuleExtractToXLSXWithFilter(path, to, &record);
}

QOX_Exception QOX_DataExtractionModuleDetectAndAddFormFieldsToPDF(QOX_PDFDoc doc, const QOX_OptionBase* options) {
  return Guard([&] {
    // There is no path for the output: the detection is given the caller's document, and saving it
    // is left to the caller.
    PDF::PDFDoc document = Doc(doc);
    PDF::DetectFields(document, *ReadOptions(options));
  });
}
QOX_Exception QOX_DataExtractionModuleDetectAndAddFormFieldsToPDFWithOptsObj(QOX_PDFDoc doc, QOX_Obj options) {
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_DataExtractionModuleDetectAndAddFormFieldsToPDF(doc, &record);
}
