/*
 * Passes PDF/UA conversion on to the C functions through Call: Create gives a handle, AutoConvert
 * uses it with two paths and options, and Destroy ends it.
 */
#include "com_kavello_pdf_pdfua_PDFUAConformance.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_pdfua_PDFUAConformance_Create) { return Call<QOX_PDFUAConformanceCreate>(env); }
NATIVE(void, pdf_pdfua_PDFUAConformance_Destroy, jlong conformance) {
  Call<QOX_PDFUAConformanceDestroy>(env, conformance);
}
NATIVE(void, pdf_pdfua_PDFUAConformance_AutoConvert, jlong conformance, jstring path, jstring to, jlong options) {
  Call<QOX_PDFUAConformanceAutoConvert>(env, conformance, path, to, options);
}
