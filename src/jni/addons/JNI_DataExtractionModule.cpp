/*
 * Passes the data extraction calls of the Java class on to the C functions through Call. Paths
 * travel as strings, while documents, options and the output filter are jlong handles.
 */
#include "com_kavello_pdf_DataExtractionModule.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_DataExtractionModule_IsModuleAvailable, jint engine) {
  return Call<QOX_DataExtractionModuleIsModuleAvailable>(env, engine);
}
// The result comes back as a string here; ExtractData takes a second path for it instead.
NATIVE(jstring, pdf_DataExtractionModule_ExtractDataAsString, jstring path, jint engine, jlong options) {
  return Call<QOX_DataExtractionModuleExtractDataAsStringWithOptsObj>(env, path, engine, options);
}
NATIVE(void, pdf_DataExtractionModule_ExtractData, jstring path, jstring to, jint engine, jlong options) {
  Call<QOX_DataExtractionModuleExtractDataWithOptsObj>(env, path, to, engine, options);
}
NATIVE(void, pdf_DataExtractionModule_ExtractToXLSX, jstring path, jstring to, jlong options) {
  Call<QOX_DataExtractionModuleExtractToXLSXWithOptsObj>(env, path, to, options);
}
// Here to is a filter handle, not a path as in ExtractToXLSX, so each of the two needs its own C
// function.
NATIVE(void, pdf_DataExtractionModule_ExtractToXLSXWithFilter, jstring path, jlong to, jlong options) {
  Call<QOX_DataExtractionModuleExtractToXLSXWithFilterAndOptsObj>(env, path, to, options);
}
NATIVE(void, pdf_DataExtractionModule_DetectAndAddFormFieldsToPDF, jlong doc, jlong options) {
  Call<QOX_DataExtractionModuleDetectAndAddFormFieldsToPDFWithOptsObj>(env, doc, options);
}
