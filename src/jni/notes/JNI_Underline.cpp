#include "com_kavello_pdf_annots_Underline.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_Underline_Create, jlong doc, jlong position) {
  return Call<QOX_UnderlineAnnotCreate>(env, doc, position);
}
