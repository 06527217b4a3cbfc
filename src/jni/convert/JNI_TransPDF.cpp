/*
 * Takes the text of a document out as XLIFF for translation and puts translated XLIFF back in.
 */
#include "com_kavello_pdf_TransPDF.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(void, pdf_TransPDF_ExtractXLIFF, jlong doc, jstring to, jlong options) {
  Call<QOX_TransPDFExtractXLIFFWithOptsObj>(env, doc, to, options);
}
// Both document and output are jlong handles here; the options handle is a third, so the order
// matters.
NATIVE(void, pdf_TransPDF_ExtractXLIFFWithFilter, jlong doc, jlong to, jlong options) {
  Call<QOX_TransPDFExtractXLIFFWithFilterWithOptsObj>(env, doc, to, options);
}
NATIVE(void, pdf_TransPDF_ApplyXLIFF, jlong doc, jstring from, jlong options) {
  Call<QOX_TransPDFApplyXLIFFWithOptsObj>(env, doc, from, options);
}
NATIVE(void, pdf_TransPDF_ApplyXLIFFWithFilter, jlong doc, jlong from, jlong options) {
  Call<QOX_TransPDFApplyXLIFFWithFilterWithOptsObj>(env, doc, from, options);
}
