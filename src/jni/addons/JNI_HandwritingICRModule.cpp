/*
 * Passes the handwriting recognition calls of the Java class on to the C functions through Call,
 * with documents and options as jlong handles.
 */
#include "com_kavello_pdf_HandwritingICRModule.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_HandwritingICRModule_IsModuleAvailable) {
  return Call<QOX_HandwritingICRModuleIsModuleAvailable>(env);
}
NATIVE(void, pdf_HandwritingICRModule_ProcessPDF, jlong doc, jlong options) {
  Call<QOX_HandwritingICRModuleProcessPDFWithOptsObj>(env, doc, options);
}
// The JSON returned here can be handed to ApplyICRJsonToPDF, which takes no options.
NATIVE(jstring, pdf_HandwritingICRModule_GetICRJsonFromPDF, jlong doc, jlong options) {
  return Call<QOX_HandwritingICRModuleGetICRJsonFromPDFWithOptsObj>(env, doc, options);
}
NATIVE(void, pdf_HandwritingICRModule_ApplyICRJsonToPDF, jlong doc, jstring json) {
  Call<QOX_HandwritingICRModuleApplyICRJsonToPDF>(env, doc, json);
}
