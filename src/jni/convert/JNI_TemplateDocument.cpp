/*
 * Fills an office template with data given as JSON, through a template document handle that Java
 * holds until Destroy. The result is either a new handle or an office file written to a path or
 * filter. Status, error text and warnings are read from the same handle.
 */
#include "com_kavello_pdf_TemplateDocument.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// The result is a separate handle in a jlong, so destroying the template doesn't stand in for
// releasing it.
NATIVE(jlong, pdf_TemplateDocument_FillTemplateJson, jlong document, jstring json) {
  return Call<QOX_TemplateDocumentFillTemplateJson>(env, document, json);
}
NATIVE(void, pdf_TemplateDocument_FillTemplateJsonToOffice, jlong document, jstring json, jstring path) {
  Call<QOX_TemplateDocumentFillTemplateJsonToOffice>(env, document, json, path);
}
// Same as the variant above, but the output is a filter handle. It is a jlong like document, with
// the JSON between them.
NATIVE(void, pdf_TemplateDocument_FillTemplateJsonToOfficeWithFilter, jlong document, jstring json, jlong output) {
  Call<QOX_TemplateDocumentFillTemplateJsonToOfficeWithFilter>(env, document, json, output);
}
NATIVE(jstring, pdf_TemplateDocument_GetTemplateKeysJson, jlong document) {
  return Call<QOX_TemplateDocumentGetTemplateKeysJson>(env, document);
}
NATIVE(jint, pdf_TemplateDocument_GetConversionStatus, jlong document) {
  return Call<QOX_TemplateDocumentGetConversionStatus>(env, document);
}
NATIVE(jstring, pdf_TemplateDocument_GetErrorString, jlong document) {
  return Call<QOX_TemplateDocumentGetErrorString>(env, document);
}
NATIVE(jint, pdf_TemplateDocument_GetNumWarnings, jlong document) {
  return Call<QOX_TemplateDocumentGetNumWarnings>(env, document);
}
// The index picks one warning and has to stay below GetNumWarnings.
NATIVE(jstring, pdf_TemplateDocument_GetWarningString, jlong document, jint index) {
  return Call<QOX_TemplateDocumentGetWarningString>(env, document, index);
}
NATIVE(void, pdf_TemplateDocument_CancelConversion, jlong document) {
  Call<QOX_TemplateDocumentCancelConversion>(env, document);
}
NATIVE(jboolean, pdf_TemplateDocument_IsCancelled, jlong document) {
  return Call<QOX_TemplateDocumentIsCancelled>(env, document);
}
NATIVE(void, pdf_TemplateDocument_Destroy, jlong document) { Call<QOX_TemplateDocumentDestroy>(env, document); }
