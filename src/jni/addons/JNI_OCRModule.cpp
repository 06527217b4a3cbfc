/*
 * Passes the text recognition calls of the Java class on to the C functions through Call. Results
 * are either put into a document directly or fetched as JSON or XML, which the two Apply functions
 * accept as strings.
 */
#include "com_kavello_pdf_OCRModule.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_OCRModule_IsModuleAvailable) { return Call<QOX_OCRModuleIsModuleAvailable>(env); }
// Asks about one particular engine, separately from the general check above.
NATIVE(jboolean, pdf_OCRModule_IsIRISModuleAvailable) { return Call<QOX_OCRModuleIsIRISModuleAvailable>(env); }
NATIVE(void, pdf_OCRModule_ProcessPDF, jlong doc, jlong options) { Call<QOX_OCRModuleProcessPDF>(env, doc, options); }
NATIVE(void, pdf_OCRModule_ImageToPDF, jlong doc, jstring image_path, jlong options) {
  Call<QOX_OCRModuleImageToPDF>(env, doc, image_path, options);
}
NATIVE(jstring, pdf_OCRModule_GetOCRJsonFromPDF, jlong doc, jlong options) {
  return Call<QOX_OCRModuleGetOCRJsonFromPDF>(env, doc, options);
}
NATIVE(jstring, pdf_OCRModule_GetOCRXmlFromPDF, jlong doc, jlong options) {
  return Call<QOX_OCRModuleGetOCRXmlFromPDF>(env, doc, options);
}
// The document handle goes along even though the picture is named by a path. The XML twin below
// takes the same arguments, so only the C function decides the format.
NATIVE(jstring, pdf_OCRModule_GetOCRJsonFromImage, jlong doc, jstring image_path, jlong options) {
  return Call<QOX_OCRModuleGetOCRJsonFromImage>(env, doc, image_path, options);
}
NATIVE(jstring, pdf_OCRModule_GetOCRXmlFromImage, jlong doc, jstring image_path, jlong options) {
  return Call<QOX_OCRModuleGetOCRXmlFromImage>(env, doc, image_path, options);
}
NATIVE(void, pdf_OCRModule_ApplyOCRJsonToPDF, jlong doc, jstring json) {
  Call<QOX_OCRModuleApplyOCRJsonToPDF>(env, doc, json);
}
NATIVE(void, pdf_OCRModule_ApplyOCRXmlToPDF, jlong doc, jstring xml) {
  Call<QOX_OCRModuleApplyOCRXmlToPDF>(env, doc, xml);
}
