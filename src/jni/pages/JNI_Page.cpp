#include "com_kavello_pdf_Page.h"
#include "jni/graphics/PixelArray.h"

using namespace qox;
using namespace qox::java;

NATIVE(jboolean, pdf_Page_IsValid, jlong page) { return Call<QOX_PageIsValid>(env, page); }
NATIVE(jint, pdf_Page_GetIndex, jlong page) { return Call<QOX_PageGetIndex>(env, page); }
NATIVE(jlong, pdf_Page_GetBox, jlong page, jint box) { return Call<QOX_PageGetBox>(env, page, box); }
NATIVE(void, pdf_Page_SetBox, jlong page, jint box, jlong rect) { Call<QOX_PageSetBox>(env, page, box, rect); }
NATIVE(jlong, pdf_Page_GetMediaBox, jlong page) { return Call<QOX_PageGetMediaBox>(env, page); }
NATIVE(void, pdf_Page_SetMediaBox, jlong page, jlong rect) { Call<QOX_PageSetMediaBox>(env, page, rect); }
NATIVE(jlong, pdf_Page_GetCropBox, jlong page) { return Call<QOX_PageGetCropBox>(env, page); }
NATIVE(void, pdf_Page_SetCropBox, jlong page, jlong rect) { Call<QOX_PageSetCropBox>(env, page, rect); }
NATIVE(jint, pdf_Page_GetRotation, jlong page) { return Call<QOX_PageGetRotation>(env, page); }
NATIVE(void, pdf_Page_SetRotation, jlong page, jint rotation) { Call<QOX_PageSetRotation>(env, page, rotation); }
NATIVE(jint, pdf_Page_AddRotations, jint r0, jint r1) { return Call<QOX_PageAddRotations>(env, r0, r1); }
NATIVE(jint, pdf_Page_SubtractRotations, jint r0, jint r1) { return Call<QOX_PageSubtractRotations>(env, r0, r1); }
NATIVE(jint, pdf_Page_RotationToDegree, jint r) { return Call<QOX_PageRotationToDegree>(env, r); }
NATIVE(jint, pdf_Page_DegreeToRotation, jint degree) { return Call<QOX_PageDegreeToRotation>(env, degree); }
NATIVE(jdouble, pdf_Page_GetPageWidth, jlong page, jint box) { return Call<QOX_PageGetPageWidth>(env, page, box); }
NATIVE(jdouble, pdf_Page_GetPageHeight, jlong page, jint box) { return Call<QOX_PageGetPageHeight>(env, page, box); }
NATIVE(jlong, pdf_Page_GetDefaultMatrix, jlong page, jboolean flip_y, jint box, jint angle) {
  return Call<QOX_PageGetDefaultMatrix>(env, page, flip_y, box, angle);
}
NATIVE(jlong, pdf_Page_GetVisibleContentBox, jlong page) { return Call<QOX_PageGetVisibleContentBox>(env, page); }
NATIVE(jlong, pdf_Page_GetAnnots, jlong page) { return Call<QOX_PageGetAnnots>(env, page); }
NATIVE(jint, pdf_Page_GetNumAnnots, jlong page) { return Call<QOX_PageGetNumAnnots>(env, page); }
NATIVE(jlong, pdf_Page_GetAnnot, jlong page, jint index) { return Call<QOX_PageGetAnnot>(env, page, index); }
NATIVE(void, pdf_Page_AnnotInsert, jlong page, jint pos, jlong annot) {
  Call<QOX_PageAnnotInsert>(env, page, pos, annot);
}
NATIVE(void, pdf_Page_AnnotInsertWithTagging, jlong page, jint pos, jlong annot, jlong parent, jlong options) {
  Call<QOX_PageAnnotInsertWithTagging>(env, page, pos, annot, parent, options);
}
NATIVE(void, pdf_Page_AnnotPushBack, jlong page, jlong annot) { Call<QOX_PageAnnotPushBack>(env, page, annot); }
NATIVE(void, pdf_Page_AnnotPushFront, jlong page, jlong annot) { Call<QOX_PageAnnotPushFront>(env, page, annot); }
NATIVE(void, pdf_Page_AnnotRemove__JJ, jlong page, jlong annot) { Call<QOX_PageAnnotRemove>(env, page, annot); }
NATIVE(void, pdf_Page_AnnotRemove__JI, jlong page, jint index) { Call<QOX_PageAnnotRemoveByIndex>(env, page, index); }
NATIVE(void, pdf_Page_FlattenField, jlong page, jlong field) { Call<QOX_PageFlattenField>(env, page, field); }
NATIVE(jlong, pdf_Page_GetContents, jlong page) { return Call<QOX_PageGetContents>(env, page); }
NATIVE(jlong, pdf_Page_GetResourceDict, jlong page) { return Call<QOX_PageGetResourceDict>(env, page); }
NATIVE(jlong, pdf_Page_GetThumb, jlong page) { return Call<QOX_PageGetThumb>(env, page); }
NATIVE(jboolean, pdf_Page_HasTransition, jlong page) { return Call<QOX_PageHasTransition>(env, page); }
NATIVE(jdouble, pdf_Page_GetUserUnitSize, jlong page) { return Call<QOX_PageGetUserUnitSize>(env, page); }
NATIVE(void, pdf_Page_SetUserUnitSize, jlong page, jdouble unit) { Call<QOX_PageSetUserUnitSize>(env, page, unit); }
NATIVE(jlong, pdf_Page_GetTriggerAction, jlong page, jint trigger) {
  return Call<QOX_PageGetTriggerAction>(env, page, trigger);
}
NATIVE(jlong, pdf_Page_FindInheritedAttribute, jlong page, jstring attrib) {
  return Call<QOX_PageFindInheritedAttribute>(env, page, attrib);
}
NATIVE(void, pdf_Page_Scale, jlong page, jdouble scale) { Call<QOX_PageScale>(env, page, scale); }
NATIVE(jintArray, pdf_Page_GetThumbInfo, jlong page) {
  return Enter(env, [&] {
    QOX_Obj image = nullptr;
    Check([&] { return QOX_PageGetThumb(reinterpret_cast<QOX_Page>(page), &image); });
    return image ? NewPixels(env, reinterpret_cast<QOX_Image>(image)) : nullptr;
  });
}
