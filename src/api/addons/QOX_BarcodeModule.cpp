/*
 * Lets C callers search a document for barcodes and get the findings as a new string or in a text
 * file. The work runs inside Guard, whose result is the exception handed to the caller. The
 * variants that take an options object wrap it in a record and call their plain counterparts.
 */
#include "lumosa/QOX_BarcodeModule.h"

#include "addons/bridges/Barcodes.h"
#include "addons/bridges/Modules.h"
#include "api/frame/OptionRecord.h"
#include "api/pdfdoc/Doc.h"
#include "sdf/save/Draft.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_BarcodeModuleIsModuleAvailable(bool* result) {
  // Only looks for the module, without starting a search.
  return Guard([&] { *result = !PDF::FindModule(PDF::Module::barcodes).empty(); });
}
QOX_Exception QOX_BarcodeModuleExtractBarcodesAsString(QOX_PDFDoc doc, const QOX_OptionBase* options,
                                                       QOX_UString* result) {
  return Guard([&] { *result = NewHandle(UString(StringRef(PDF::FindBarcodes(Doc(doc), *ReadOptions(options))))); });
}
QOX_Exception QOX_BarcodeModuleExtractBarcodesAsStringWithOptsObj(QOX_PDFDoc doc, QOX_Obj options,
                                                                  QOX_UString* result) {
  // The record lives on the stack, which is enough, as the call below has ended before it goes.
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_BarcodeModuleExtractBarcodesAsString(doc, &record, result);
}
QOX_Exception QOX_BarcodeModuleExtractBarcodes(QOX_PDFDoc doc, QOX_UString path, const QOX_OptionBase* options) {
  return Guard([&] { SDF::SaveText(Text(path), PDF::FindBarcodes(Doc(doc), *ReadOptions(options))); });
}
QOX_Exception QOX_BarcodeModuleExtractBarcodesWithOptsObj(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_BarcodeModuleExtractBarcodes(doc, path, &record);
}
