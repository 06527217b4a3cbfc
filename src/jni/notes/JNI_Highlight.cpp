/*
 * Creates a highlight annotation for Java in a document at a position.
 */
#include "com_kavello_pdf_annots_Highlight.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_Highlight_Create, jlong doc, jlong position) {
  return Call<QOX_HighlightAnnotCreate>(env, doc, position);
}
