/*
 * Appends the printed pages of the file at a path to a PDF document, and tells whether the
 * printing module can be found.
 */
#include "lumosa/QOX_PrintToPdfModule.h"

#include "addons/bridges/Modules.h"
#include "addons/bridges/PrintedPages.h"
#include "api/frame/OptionRecord.h"
#include "api/pdfdoc/Doc.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_PrintToPdfModuleIsModuleAvailable(bool* result) {
  return Guard([&] { *result = !PDF::FindModule(PDF::Module::printing).empty(); });
}
QOX_Exception QOX_PrintToPdfModulePrintToPdf(QOX_PDFDoc doc, QOX_UString path, const QOX_OptionBase* options) {
  return Guard([&] { PDF::AppendPrintedPages(Doc(doc), Text(path), *ReadOptions(options)); });
}
QOX_Exception QOX_PrintToPdfModulePrintToPdfWithOptsObj(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  // The tag QOX_OptionDict marks the record as holding an options object, so both entry points
  // share one reading path.
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_PrintToPdfModulePrintToPdf(doc, path, &record);
}
