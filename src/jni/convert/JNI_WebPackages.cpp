// Packages for web viewers, of the class Convert
#include "com_kavello_pdf_Convert.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// The document form; FileToWvp below needs no open document and takes two paths.
NATIVE(void, pdf_Convert_DocToWvp, jlong doc, jstring path, jlong options) {
  Call<QOX_ConvertToWvp>(env, doc, path, options);
}
NATIVE(void, pdf_Convert_FileToWvp, jstring from, jstring to, jlong options) {
  Call<QOX_ConvertFileToWvp>(env, from, to, options);
}
// Without a path the package comes back as a handle in a jlong, which the caller has to keep.
NATIVE(jlong, pdf_Convert_DocToWvpStream, jlong doc, jlong options) {
  return Call<QOX_ConvertToWvpStream>(env, doc, options);
}
NATIVE(jlong, pdf_Convert_FileToWvpStream, jstring path, jlong options) {
  return Call<QOX_ConvertFileToWvpStream>(env, path, options);
}
