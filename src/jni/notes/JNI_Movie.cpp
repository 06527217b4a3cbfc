/*
 * Lets Java create a movie annotation and read or set its title and whether it is to be played.
 * Create returns the handle that the other functions take as annot.
 */
#include "com_kavello_pdf_annots_Movie.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_annots_Movie_Create, jlong doc, jlong position) {
  return Call<QOX_MovieAnnotCreate>(env, doc, position);
}
NATIVE(jstring, pdf_annots_Movie_GetTitle, jlong annot) { return Call<QOX_MovieAnnotGetTitle>(env, annot); }
NATIVE(void, pdf_annots_Movie_SetTitle, jlong annot, jstring text) { Call<QOX_MovieAnnotSetTitle>(env, annot, text); }
NATIVE(jboolean, pdf_annots_Movie_IsToBePlayed, jlong annot) { return Call<QOX_MovieAnnotIsToBePlayed>(env, annot); }
NATIVE(void, pdf_annots_Movie_SetToBePlayed, jlong annot, jboolean value) {
  Call<QOX_MovieAnnotSetToBePlayed>(env, annot, value);
}
