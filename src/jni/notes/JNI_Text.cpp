#include "com_kavello_pdf_annots_Text.h"
#include "jni/annots/Points.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

NATIVE(jlong, pdf_annots_Text_Create__JDD, jlong doc, jdouble x, jdouble y) {
  const QOX_Point corner = {x, y};
  return Call<QOX_TextAnnotCreateAtPoint>(env, doc, reinterpret_cast<jlong>(&corner));
}
NATIVE(jlong, pdf_annots_Text_Create__JDDLjava_lang_String_2, jlong doc, jdouble x, jdouble y, jstring contents) {
  const QOX_Point corner = {x, y};
  const jlong annot = Call<QOX_TextAnnotCreateAtPoint>(env, doc, reinterpret_cast<jlong>(&corner));
  if (annot) Call<QOX_AnnotSetContents>(env, annot, contents);
  return annot;
}
NATIVE(jboolean, pdf_annots_Text_IsOpen, jlong annot) { return Call<QOX_TextAnnotIsOpen>(env, annot); }
NATIVE(void, pdf_annots_Text_SetOpen, jlong annot, jboolean value) { Call<QOX_TextAnnotSetOpen>(env, annot, value); }
NATIVE(jint, pdf_annots_Text_GetIcon, jlong annot) { return Call<QOX_TextAnnotGetIcon>(env, annot); }
NATIVE(void, pdf_annots_Text_SetIcon__JI, jlong annot, jint icon) { Call<QOX_TextAnnotSetIcon>(env, annot, icon); }
NATIVE(jstring, pdf_annots_Text_GetIconName, jlong annot) { return Call<QOX_TextAnnotGetIconName>(env, annot); }
NATIVE(void, pdf_annots_Text_SetIcon__JLjava_lang_String_2, jlong annot, jstring name) {
  Call<QOX_TextAnnotSetIconName>(env, annot, name);
}
NATIVE(jstring, pdf_annots_Text_GetState, jlong annot) { return Call<QOX_TextAnnotGetState>(env, annot); }
NATIVE(void, pdf_annots_Text_SetState, jlong annot, jstring text) { Call<QOX_TextAnnotSetState>(env, annot, text); }
NATIVE(jstring, pdf_annots_Text_GetStateModel, jlong annot) { return Call<QOX_TextAnnotGetStateModel>(env, annot); }
NATIVE(void, pdf_annots_Text_SetStateModel, jlong annot, jstring text) {
  Call<QOX_TextAnnotSetStateModel>(env, annot, text);
}
NATIVE(void, pdf_annots_Text_SetAnchorPosition, jlong annot, jdouble x, jdouble y) {
  const QOX_Point point = {x, y};
  Call<QOX_TextAnnotSetAnchorPosition>(env, annot, reinterpret_cast<jlong>(&point));
}
NATIVE(jdouble, pdf_annots_Text_GetAnchorPositionX, jlong annot) {
  return PointOf<QOX_TextAnnotGetAnchorPosition>(env, annot).x;
}
NATIVE(jdouble, pdf_annots_Text_GetAnchorPositionY, jlong annot) {
  return PointOf<QOX_TextAnnotGetAnchorPosition>(env, annot).y;
}
