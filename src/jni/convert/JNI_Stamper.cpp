/*
 * Puts text, images or pages as stamps on a set of pages. StamperCreate returns a handle that
 * holds the settings; the setters change it, and the three Stamp functions then apply it to the
 * document and page set they are given. One stamper can thus serve several calls until Destroy
 * ends it. HasStamps and DeleteStamps work on the document alone and need no stamper.
 */
#include "com_kavello_pdf_Stamper.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// Takes the same three values as SetSize, so the size chosen at creation can be replaced later
// without a new stamper.
NATIVE(jlong, pdf_Stamper_StamperCreate, jint size_type, jdouble a, jdouble b) {
  return Call<QOX_StamperCreate>(env, size_type, a, b);
}
NATIVE(void, pdf_Stamper_Destroy, jlong stamper) { Call<QOX_StamperDestroy>(env, stamper); }
NATIVE(void, pdf_Stamper_SetSize, jlong stamper, jint size_type, jdouble a, jdouble b) {
  Call<QOX_StamperSetSize>(env, stamper, size_type, a, b);
}
NATIVE(void, pdf_Stamper_SetAlignment, jlong stamper, jint horizontal, jint vertical) {
  Call<QOX_StamperSetAlignment>(env, stamper, horizontal, vertical);
}
// The short overload: it calls the same C function as the one below, with use_percentage fixed to
// false. The value is written as jboolean{false} so that Call sees the same type as there.
NATIVE(void, pdf_Stamper_SetPosition__JDD, jlong stamper, jdouble horizontal, jdouble vertical) {
  Call<QOX_StamperSetPosition>(env, stamper, horizontal, vertical, jboolean{false});
}
NATIVE(void, pdf_Stamper_SetPosition__JDDZ, jlong stamper, jdouble horizontal, jdouble vertical,
       jboolean use_percentage) {
  Call<QOX_StamperSetPosition>(env, stamper, horizontal, vertical, use_percentage);
}
NATIVE(void, pdf_Stamper_SetRotation, jlong stamper, jdouble degrees) {
  Call<QOX_StamperSetRotation>(env, stamper, degrees);
}
NATIVE(void, pdf_Stamper_SetOpacity, jlong stamper, jdouble opacity) {
  Call<QOX_StamperSetOpacity>(env, stamper, opacity);
}
// The font is a handle, as is the colour in SetFontColor; neither is destroyed here.
NATIVE(void, pdf_Stamper_SetFont, jlong stamper, jlong font) { Call<QOX_StamperSetFont>(env, stamper, font); }
NATIVE(void, pdf_Stamper_SetFontColor, jlong stamper, jlong color) {
  Call<QOX_StamperSetFontColor>(env, stamper, color);
}
NATIVE(void, pdf_Stamper_SetTextAlignment, jlong stamper, jint alignment) {
  Call<QOX_StamperSetTextAlignment>(env, stamper, alignment);
}
NATIVE(void, pdf_Stamper_SetAsBackground, jlong stamper, jboolean background) {
  Call<QOX_StamperSetAsBackground>(env, stamper, background);
}
NATIVE(void, pdf_Stamper_SetAsAnnotation, jlong stamper, jboolean annotation) {
  Call<QOX_StamperSetAsAnnotation>(env, stamper, annotation);
}
NATIVE(void, pdf_Stamper_ShowsOnScreen, jlong stamper, jboolean on_screen) {
  Call<QOX_StamperShowsOnScreen>(env, stamper, on_screen);
}
NATIVE(void, pdf_Stamper_ShowsOnPrint, jlong stamper, jboolean on_print) {
  Call<QOX_StamperShowsOnPrint>(env, stamper, on_print);
}
// The stamper comes first and the document second, and the page set comes last, after what is to
// be stamped.
NATIVE(void, pdf_Stamper_StampText, jlong stamper, jlong doc, jstring text, jlong pages) {
  Call<QOX_StamperStampText>(env, stamper, doc, text, pages);
}
NATIVE(void, pdf_Stamper_StampImage, jlong stamper, jlong doc, jlong image, jlong pages) {
  Call<QOX_StamperStampImage>(env, stamper, doc, image, pages);
}
// Four jlong handles of different kinds follow each other: stamper, document, the page used as the
// stamp, and the set of pages that receive it. Nothing but the order tells page from pages.
NATIVE(void, pdf_Stamper_StampPage, jlong stamper, jlong doc, jlong page, jlong pages) {
  Call<QOX_StamperStampPage>(env, stamper, doc, page, pages);
}
// The first handle is the document here, not a stamper as in the functions above.
NATIVE(jboolean, pdf_Stamper_HasStamps, jlong doc, jlong pages) { return Call<QOX_StamperHasStamps>(env, doc, pages); }
NATIVE(void, pdf_Stamper_DeleteStamps, jlong doc, jlong pages) { Call<QOX_StamperDeleteStamps>(env, doc, pages); }
