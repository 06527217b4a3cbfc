#include "com_kavello_pdf_PDFDocViewPrefs.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(void, pdf_PDFDocViewPrefs_SetInitialPage, jlong prefs, jlong destination) {
  Call<QOX_PDFDocViewPrefsSetInitialPage>(env, prefs, destination);
}
NATIVE(jint, pdf_PDFDocViewPrefs_GetPageMode, jlong prefs) { return Call<QOX_PDFDocViewPrefsGetPageMode>(env, prefs); }
NATIVE(void, pdf_PDFDocViewPrefs_SetPageMode, jlong prefs, jint mode) {
  Call<QOX_PDFDocViewPrefsSetPageMode>(env, prefs, mode);
}
NATIVE(jint, pdf_PDFDocViewPrefs_GetLayoutMode, jlong prefs) {
  return Call<QOX_PDFDocViewPrefsGetLayoutMode>(env, prefs);
}
NATIVE(void, pdf_PDFDocViewPrefs_SetLayoutMode, jlong prefs, jint layout) {
  Call<QOX_PDFDocViewPrefsSetLayoutMode>(env, prefs, layout);
}
NATIVE(jboolean, pdf_PDFDocViewPrefs_GetPref, jlong prefs, jint pref) {
  return Call<QOX_PDFDocViewPrefsGetPref>(env, prefs, pref);
}
NATIVE(void, pdf_PDFDocViewPrefs_SetPref, jlong prefs, jint pref, jboolean on) {
  Call<QOX_PDFDocViewPrefsSetPref>(env, prefs, pref, on);
}
NATIVE(jint, pdf_PDFDocViewPrefs_GetNonFullScreenPageMode, jlong prefs) {
  return Call<QOX_PDFDocViewPrefsGetNonFullScreenPageMode>(env, prefs);
}
NATIVE(void, pdf_PDFDocViewPrefs_SetNonFullScreenPageMode, jlong prefs, jint mode) {
  Call<QOX_PDFDocViewPrefsSetNonFullScreenPageMode>(env, prefs, mode);
}
NATIVE(jboolean, pdf_PDFDocViewPrefs_GetDirection, jlong prefs) {
  return Call<QOX_PDFDocViewPrefsGetDirection>(env, prefs);
}
NATIVE(void, pdf_PDFDocViewPrefs_SetDirection, jlong prefs, jboolean left_to_right) {
  Call<QOX_PDFDocViewPrefsSetDirection>(env, prefs, left_to_right);
}
NATIVE(jint, pdf_PDFDocViewPrefs_GetViewArea, jlong prefs) { return Call<QOX_PDFDocViewPrefsGetViewArea>(env, prefs); }
NATIVE(void, pdf_PDFDocViewPrefs_SetViewArea, jlong prefs, jint box) {
  Call<QOX_PDFDocViewPrefsSetViewArea>(env, prefs, box);
}
NATIVE(jint, pdf_PDFDocViewPrefs_GetViewClip, jlong prefs) { return Call<QOX_PDFDocViewPrefsGetViewClip>(env, prefs); }
NATIVE(void, pdf_PDFDocViewPrefs_SetViewClip, jlong prefs, jint box) {
  Call<QOX_PDFDocViewPrefsSetViewClip>(env, prefs, box);
}
NATIVE(jint, pdf_PDFDocViewPrefs_GetPrintArea, jlong prefs) {
  return Call<QOX_PDFDocViewPrefsGetPrintArea>(env, prefs);
}
NATIVE(void, pdf_PDFDocViewPrefs_SetPrintArea, jlong prefs, jint box) {
  Call<QOX_PDFDocViewPrefsSetPrintArea>(env, prefs, box);
}
NATIVE(jint, pdf_PDFDocViewPrefs_GetPrintClip, jlong prefs) {
  return Call<QOX_PDFDocViewPrefsGetPrintClip>(env, prefs);
}
NATIVE(void, pdf_PDFDocViewPrefs_SetPrintClip, jlong prefs, jint box) {
  Call<QOX_PDFDocViewPrefsSetPrintClip>(env, prefs, box);
}
