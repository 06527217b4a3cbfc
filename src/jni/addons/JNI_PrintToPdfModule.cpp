/*
 * Passes printing to PDF on to the C functions through Call, with the document and options as
 * jlong handles.
 */
#include "com_kavello_pdf_PrintToPdfModule.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_PrintToPdfModule_IsModuleAvailable) { return Call<QOX_PrintToPdfModuleIsModuleAvailable>(env); }
NATIVE(void, pdf_PrintToPdfModule_PrintToPdf, jlong doc, jstring path, jlong options) {
  Call<QOX_PrintToPdfModulePrintToPdfWithOptsObj>(env, doc, path, options);
}
