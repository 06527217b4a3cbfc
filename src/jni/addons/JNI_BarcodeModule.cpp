/*
 * Passes the barcode calls of the Java class on to the C functions through Call, with documents
 * and option objects travelling as handles in a jlong.
 */
#include "com_kavello_pdf_BarcodeModule.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_BarcodeModule_IsModuleAvailable) { return Call<QOX_BarcodeModuleIsModuleAvailable>(env); }
NATIVE(jstring, pdf_BarcodeModule_ExtractBarcodesAsString, jlong doc, jlong options) {
  return Call<QOX_BarcodeModuleExtractBarcodesAsStringWithOptsObj>(env, doc, options);
}
NATIVE(void, pdf_BarcodeModule_ExtractBarcodes, jlong doc, jstring path, jlong options) {
  Call<QOX_BarcodeModuleExtractBarcodesWithOptsObj>(env, doc, path, options);
}
