#include "com_kavello_pdf_annots_Squiggly.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_Squiggly_Create, jlong doc, jlong position) {
  return Call<QOX_SquigglyAnnotCreate>(env, doc, position);
}
