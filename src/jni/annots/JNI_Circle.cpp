/*
 * Binds the Java Circle class to the QOX function that creates the annotation.
 */
#include "com_kavello_pdf_annots_Circle.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_Circle_Create, jlong doc, jlong position) {
  return Call<QOX_CircleAnnotCreate>(env, doc, position);
}
