#include "com_kavello_pdf_annots_Watermark.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_Watermark_Create, jlong doc, jlong position) {
  return Call<QOX_WatermarkAnnotCreate>(env, doc, position);
}
