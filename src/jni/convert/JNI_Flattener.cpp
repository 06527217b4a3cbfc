/*
 * Flattens the content of PDF documents with adjustable image settings. The settings belong to the
 * flattener handle, so one flattener can be set up once and used for several documents.
 */
#include "com_kavello_pdf_Flattener.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_Flattener_FlattenerCreate) { return Call<QOX_FlattenerCreate>(env); }
NATIVE(void, pdf_Flattener_Destroy, jlong flattener) { Call<QOX_FlattenerDestroy>(env, flattener); }
// This and the other setters have to be called before Process, which takes only the document and a
// mode and finds the rest in the flattener.
NATIVE(void, pdf_Flattener_SetDPI, jlong flattener, jint dpi) { Call<QOX_FlattenerSetDPI>(env, flattener, dpi); }
NATIVE(void, pdf_Flattener_SetMaximumImagePixels, jlong flattener, jint max) {
  Call<QOX_FlattenerSetMaximumImagePixels>(env, flattener, max);
}
NATIVE(void, pdf_Flattener_SetPreferJPG, jlong flattener, jboolean jpg) {
  Call<QOX_FlattenerSetPreferJPG>(env, flattener, jpg);
}
NATIVE(void, pdf_Flattener_SetJPGQuality, jlong flattener, jint quality) {
  Call<QOX_FlattenerSetJPGQuality>(env, flattener, quality);
}
NATIVE(void, pdf_Flattener_SetThreshold, jlong flattener, jint threshold) {
  Call<QOX_FlattenerSetThreshold>(env, flattener, threshold);
}
NATIVE(void, pdf_Flattener_SetPathHinting, jlong flattener, jboolean hinting) {
  Call<QOX_FlattenerSetPathHinting>(env, flattener, hinting);
}
// The mode is given anew for each run and is not stored by a setter here.
NATIVE(void, pdf_Flattener_Process, jlong flattener, jlong doc, jint mode) {
  Call<QOX_FlattenerProcess>(env, flattener, doc, mode);
}
