/*
 * Runs a conversion and reports on it, all through one conversion handle. Java either converts
 * everything at once with Convert or TryConvert, or goes page by page with ConvertNextPage and
 * looks at the status in between. Progress, warnings and error text are read from the same handle,
 * so they must be fetched before Destroy.
 */
#include "com_kavello_pdf_DocumentConversion.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// Returns the outcome as an integer, where Convert returns nothing and leaves the caller to
// exceptions or to GetConversionStatus and GetErrorString.
NATIVE(jint, pdf_DocumentConversion_TryConvert, jlong conversion) {
  return Call<QOX_DocumentConversionTryConvert>(env, conversion);
}
NATIVE(void, pdf_DocumentConversion_Convert, jlong conversion) { Call<QOX_DocumentConversionConvert>(env, conversion); }
NATIVE(void, pdf_DocumentConversion_ConvertNextPage, jlong conversion) {
  Call<QOX_DocumentConversionConvertNextPage>(env, conversion);
}
NATIVE(void, pdf_DocumentConversion_CancelConversion, jlong conversion) {
  Call<QOX_DocumentConversionCancelConversion>(env, conversion);
}
NATIVE(jlong, pdf_DocumentConversion_GetDoc, jlong conversion) {
  return Call<QOX_DocumentConversionGetDoc>(env, conversion);
}
NATIVE(jint, pdf_DocumentConversion_GetConversionStatus, jlong conversion) {
  return Call<QOX_DocumentConversionGetConversionStatus>(env, conversion);
}
NATIVE(jboolean, pdf_DocumentConversion_IsCancelled, jlong conversion) {
  return Call<QOX_DocumentConversionIsCancelled>(env, conversion);
}
// Ask this before relying on GetProgress, since a conversion may not track progress.
NATIVE(jboolean, pdf_DocumentConversion_HasProgressTracking, jlong conversion) {
  return Call<QOX_DocumentConversionHasProgressTracking>(env, conversion);
}
NATIVE(jdouble, pdf_DocumentConversion_GetProgress, jlong conversion) {
  return Call<QOX_DocumentConversionGetProgress>(env, conversion);
}
NATIVE(jstring, pdf_DocumentConversion_GetProgressLabel, jlong conversion) {
  return Call<QOX_DocumentConversionGetProgressLabel>(env, conversion);
}
NATIVE(jint, pdf_DocumentConversion_GetNumConvertedPages, jlong conversion) {
  return Call<QOX_DocumentConversionGetNumConvertedPages>(env, conversion);
}
NATIVE(jstring, pdf_DocumentConversion_GetErrorString, jlong conversion) {
  return Call<QOX_DocumentConversionGetErrorString>(env, conversion);
}
NATIVE(jint, pdf_DocumentConversion_GetNumWarnings, jlong conversion) {
  return Call<QOX_DocumentConversionGetNumWarnings>(env, conversion);
}
// The index picks one warning out of the number given by GetNumWarnings, so read that count first.
NATIVE(jstring, pdf_DocumentConversion_GetWarningString, jlong conversion, jint index) {
  return Call<QOX_DocumentConversionGetWarningString>(env, conversion, index);
}
NATIVE(jstring, pdf_DocumentConversion_GetCurrentExcelSheetName, jlong conversion) {
  return Call<QOX_DocumentConversionGetCurrentExcelSheetName>(env, conversion);
}
// Looks ahead to the sheet that comes next, which lets the caller decide on SkipNextExcelSheet
// before that sheet is converted.
NATIVE(jint, pdf_DocumentConversion_GetNextExcelSheetCellCount, jlong conversion) {
  return Call<QOX_DocumentConversionGetNextExcelSheetCellCount>(env, conversion);
}
NATIVE(void, pdf_DocumentConversion_SkipNextExcelSheet, jlong conversion) {
  Call<QOX_DocumentConversionSkipNextExcelSheet>(env, conversion);
}
NATIVE(void, pdf_DocumentConversion_Destroy, jlong conversion) { Call<QOX_DocumentConversionDestroy>(env, conversion); }
