/*
 * Adds recognised text to a PDF, or hands that text out as JSON or XML and takes it back in the
 * same two forms. The exported functions mostly pick the form and leave the work to the helpers in
 * the unnamed namespace. The image calls first append the picture to the caller's document and
 * then run the same step as the PDF calls over that document.
 */
#include "lumosa/QOX_OCRModule.h"

#include "addons/ocr/OcrModule.h"
#include "api/pdfdoc/Doc.h"
#include "convert/files/FileKinds.h"

using namespace qox;
using namespace qox::api;
using PDF::OcrEngine;
using PDF::OcrForm;

namespace {

QOX_Exception Read(QOX_PDFDoc doc, QOX_Obj options, OcrForm form, QOX_UString* result) {
  return Guard([&] {
    PDF::PDFDoc document = Doc(doc);
    *result = NewHandle(UString(StringRef(PDF::ReadOcrText(document, ObjectOf(options), form))));
  });
}

QOX_Exception Apply(QOX_PDFDoc doc, QOX_UString text, OcrForm form) {
  return Guard([&] {
    PDF::PDFDoc document = Doc(doc);
    PDF::ApplyOcrText(document, Text(text).ConvertToUtf8(), form);
  });
}

// Zones on a picture are in its pixels.
QOX_Exception AppendPicture(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Guard([&] {
    // This comes before the conversion, so that if it throws the document has not gained a page.
    PDF::RequireOcrModule();
    PDF::Convert::ToPdf(Doc(doc), Text(path));
    // The entry goes into the caller's own options object. That is how it reaches the recognition
    // step, which is given the same handle next, and it is still there after the call. A null
    // handle is left alone.
    if (options) ObjectOf(options)->PutString("Units", "Pixels");
  });
}

QOX_Exception ReadPicture(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options, OcrForm form, QOX_UString* result) {
  // A non-null exception means failure and is passed on, so nothing is read after a failed append.
  // If the read itself fails, nothing here takes the appended picture out again.
  const QOX_Exception error = AppendPicture(doc, path, options);
  return error ? error : Read(doc, options, form, result);
}

}  // namespace

QOX_Exception QOX_OCRModuleIsModuleAvailable(bool* result) {
  return Guard([&] { *result = PDF::IsOcrModuleAvailable(OcrEngine::any); });
}
QOX_Exception QOX_OCRModuleIsIRISModuleAvailable(bool* result) {
  return Guard([&] { *result = PDF::IsOcrModuleAvailable(OcrEngine::iris); });
}

QOX_Exception QOX_OCRModuleProcessPDF(QOX_PDFDoc doc, QOX_Obj options) {
  return Guard([&] {
    PDF::PDFDoc document = Doc(doc);
    PDF::AddOcrText(document, ObjectOf(options));
  });
}
QOX_Exception QOX_OCRModuleImageToPDF(QOX_PDFDoc doc, QOX_UString image_path, QOX_Obj options) {
  const QOX_Exception error = AppendPicture(doc, image_path, options);
  return error ? error : QOX_OCRModuleProcessPDF(doc, options);
}

QOX_Exception QOX_OCRModuleGetOCRJsonFromPDF(QOX_PDFDoc doc, QOX_Obj options, QOX_UString* result) {
  return Read(doc, options, OcrForm::json, result);
}
QOX_Exception QOX_OCRModuleGetOCRXmlFromPDF(QOX_PDFDoc doc, QOX_Obj options, QOX_UString* result) {
  return Read(doc, options, OcrForm::xml, result);
}
QOX_Exception QOX_OCRModuleGetOCRJsonFromImage(QOX_PDFDoc doc, QOX_UString image_path, QOX_Obj options,
                                               QOX_UString* result) {
  return ReadPicture(doc, image_path, options, OcrForm::json, result);
}
QOX_Exception QOX_OCRModuleGetOCRXmlFromImage(QOX_PDFDoc doc, QOX_UString image_path, QOX_Obj options,
                                              QOX_UString* result) {
  return ReadPicture(doc, image_path, options, OcrForm::xml, result);
}

QOX_Exception QOX_OCRModuleApplyOCRJsonToPDF(QOX_PDFDoc doc, QOX_UString json) {
  return Apply(doc, json, OcrForm::json);
}
QOX_Exception QOX_OCRModuleApplyOCRXmlToPDF(QOX_PDFDoc doc, QOX_UString xml) { return Apply(doc, xml, OcrForm::xml); }
