/*
 * Binds the Java Square class to the QOX function that creates the annotation.
 */
#include "com_kavello_pdf_annots_Square.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_Square_Create, jlong doc, jlong position) {
  return Call<QOX_SquareAnnotCreate>(env, doc, position);
}
