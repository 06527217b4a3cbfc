/*
 * Reads handwriting from a PDF document as JSON text and writes such text back into a document,
 * either in two separate calls or in one that does both. The work runs inside Guard, whose
 * QOX_Exception is what the caller gets. The WithOptsObj forms wrap an options object in a record
 * and call the plain form, so ReadOptions is the one place where options are read.
 */
#include "lumosa/QOX_HandwritingICRModule.h"

#include "addons/extract/Handwriting.h"
#include "api/frame/OptionRecord.h"
#include "api/pdfdoc/Doc.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_HandwritingICRModuleIsModuleAvailable(bool* result) {
  return Guard([&] { *result = PDF::CanReadHandwriting(); });
}

QOX_Exception QOX_HandwritingICRModuleProcessPDF(QOX_PDFDoc doc, const QOX_OptionBase* options) {
  return Guard([&] {
    PDF::PDFDoc document = Doc(doc);
    // The read is an argument of the apply, so it finishes first; if it throws, nothing is written
    // into the document.
    PDF::ApplyHandwriting(document, PDF::ReadHandwriting(document, *ReadOptions(options)));
  });
}
QOX_Exception QOX_HandwritingICRModuleProcessPDFWithOptsObj(QOX_PDFDoc doc, QOX_Obj options) {
  // The record lives on this stack frame and is good only until the nested call returns.
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_HandwritingICRModuleProcessPDF(doc, &record);
}

QOX_Exception QOX_HandwritingICRModuleGetICRJsonFromPDF(QOX_PDFDoc doc, const QOX_OptionBase* options,
                                                        QOX_UString* result) {
  return Guard([&] { *result = NewHandle(UString(StringRef(PDF::ReadHandwriting(Doc(doc), *ReadOptions(options))))); });
}
QOX_Exception QOX_HandwritingICRModuleGetICRJsonFromPDFWithOptsObj(QOX_PDFDoc doc, QOX_Obj options,
                                                                   QOX_UString* result) {
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_HandwritingICRModuleGetICRJsonFromPDF(doc, &record, result);
}
QOX_Exception QOX_HandwritingICRModuleApplyICRJsonToPDF(QOX_PDFDoc doc, QOX_UString json) {
  return Guard([&] {
    PDF::PDFDoc document = Doc(doc);
    PDF::ApplyHandwriting(document, Text(json).ConvertToUtf8());
  });
}
