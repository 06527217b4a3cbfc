/*
 * Passes Java's calls on a manager of annotations to the C functions, with the manager as a long
 * and texts as jstring. Call converts the arguments and the results. The jump to an annotation
 * enters on its own and casts the same long to View::ReviewManager, so the handle must be the
 * address of such an object, and Destroy has to be the last call on it.
 */
#include "com_kavello_pdf_ExternalAnnotManager.h"
#include "jni/frame/Call.h"
#include "lumosa/QOX_ExternalAnnotManager.h"
#include "viewer/review/ReviewManager.h"

using namespace qox;
using namespace qox::java;

NATIVE(void, pdf_ExternalAnnotManager_Destroy, jlong manager) {
  auto handle = reinterpret_cast<QOX_ExternalAnnotManager>(manager);
  // The function takes the address of a handle, here that of a local copy, so the long that Java
  // holds keeps its old value and must not be used again.
  QOX_ExternalAnnotManagerDestroy(&handle);
}
NATIVE(void, pdf_ExternalAnnotManager_MergeXFDF, jlong manager, jstring xfdf) {
  Call<QOX_ExternalAnnotManagerMergeXFDF>(env, manager, xfdf);
}
NATIVE(jstring, pdf_ExternalAnnotManager_TakeSnapshot, jlong manager, jstring payload) {
  return Call<QOX_ExternalAnnotManagerTakeSnapshot>(env, manager, payload);
}
NATIVE(jstring, pdf_ExternalAnnotManager_Undo, jlong manager) {
  return Call<QOX_ExternalAnnotManagerUndo>(env, manager);
}
NATIVE(jstring, pdf_ExternalAnnotManager_Redo, jlong manager) {
  return Call<QOX_ExternalAnnotManagerRedo>(env, manager);
}
NATIVE(jstring, pdf_ExternalAnnotManager_GetNextUndoInfo, jlong manager) {
  return Call<QOX_ExternalAnnotManagerGetNextUndoInfo>(env, manager);
}
NATIVE(jstring, pdf_ExternalAnnotManager_GetNextRedoInfo, jlong manager) {
  return Call<QOX_ExternalAnnotManagerGetNextRedoInfo>(env, manager);
}
NATIVE(jstring, pdf_ExternalAnnotManager_GetLastXFDF, jlong manager) {
  return Call<QOX_ExternalAnnotManagerGetLastXFDF>(env, manager);
}
NATIVE(jstring, pdf_ExternalAnnotManager_GetLastJSON, jlong manager) {
  return Call<QOX_ExternalAnnotManagerGetLastJSON>(env, manager);
}
NATIVE(jlong, pdf_ExternalAnnotManager_JumpToAnnotWithID, jlong manager, jstring id) {
  return Enter(env, [&]() -> jlong {
    const std::u16string name = ReadString(env, id);
    const auto place = reinterpret_cast<View::ReviewManager*>(manager)->ShowAnnot(UString(name));
    // 0 tells Java that no place was found. Otherwise Java owns the new record, which is attached
    // to no array, and frees it with pdf_Rect_Destroy.
    return place ? reinterpret_cast<jlong>(new QOX_Rect{place->x1, place->y1, place->x2, place->y2, nullptr}) : 0;
  });
}
