// Documents as office files, and pages that programs of others make: methods of Convert
#include "com_kavello_pdf_Convert.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// Call takes the C function as a template argument and the Java values after env in the order of
// that function's parameters. A change in the C signature therefore has to be followed here by
// position, not by name.
NATIVE(void, pdf_Convert_FromCAD, jlong doc, jstring path, jlong options) {
  Call<QOX_ConvertFromCAD>(env, doc, path, options);
}
NATIVE(void, pdf_Convert_FromDICOM, jlong doc, jstring path, jlong options) {
  Call<QOX_ConvertFromDICOM>(env, doc, path, options);
}
NATIVE(void, pdf_Convert_DocToWord, jlong doc, jstring path, jlong options) {
  Call<QOX_ConvertToWord>(env, doc, path, options);
}
// The output is a handle here and not a path, so doc and to are both jlong. Swapped, they would
// still compile; only their order tells the document from the output.
NATIVE(void, pdf_Convert_DocToWordWithFilter, jlong doc, jlong to, jlong options) {
  Call<QOX_ConvertToWordWithFilter>(env, doc, to, options);
}
// No document handle is involved: source and target are both jstring, and the source comes first.
NATIVE(void, pdf_Convert_FileToWord, jstring from, jstring to, jlong options) {
  Call<QOX_ConvertFileToWord>(env, from, to, options);
}
NATIVE(void, pdf_Convert_DocToExcel, jlong doc, jstring path, jlong options) {
  Call<QOX_ConvertToExcel>(env, doc, path, options);
}
NATIVE(void, pdf_Convert_DocToExcelWithFilter, jlong doc, jlong to, jlong options) {
  Call<QOX_ConvertToExcelWithFilter>(env, doc, to, options);
}
NATIVE(void, pdf_Convert_FileToExcel, jstring from, jstring to, jlong options) {
  Call<QOX_ConvertFileToExcel>(env, from, to, options);
}
NATIVE(void, pdf_Convert_DocToPowerPoint, jlong doc, jstring path, jlong options) {
  Call<QOX_ConvertToPowerPoint>(env, doc, path, options);
}
NATIVE(void, pdf_Convert_DocToPowerPointWithFilter, jlong doc, jlong to, jlong options) {
  Call<QOX_ConvertToPowerPointWithFilter>(env, doc, to, options);
}
NATIVE(void, pdf_Convert_FileToPowerPoint, jstring from, jstring to, jlong options) {
  Call<QOX_ConvertFileToPowerPoint>(env, from, to, options);
}
