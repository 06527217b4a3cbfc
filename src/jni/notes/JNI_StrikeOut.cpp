#include "com_kavello_pdf_annots_StrikeOut.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_StrikeOut_Create, jlong doc, jlong position) {
  return Call<QOX_StrikeOutAnnotCreate>(env, doc, position);
}
