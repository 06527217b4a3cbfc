#include "com_kavello_sdf_UndoManager.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(void, sdf_UndoManager_Destroy, jlong manager) { Call<QOX_UndoManagerDestroy>(env, manager); }
NATIVE(jlong, sdf_UndoManager_TakeSnapshot, jlong manager) { return Call<QOX_UndoManagerTakeSnapshot>(env, manager); }
NATIVE(jlong, sdf_UndoManager_Undo, jlong manager) { return Call<QOX_UndoManagerUndo>(env, manager); }
NATIVE(jboolean, sdf_UndoManager_CanUndo, jlong manager) { return Call<QOX_UndoManagerCanUndo>(env, manager); }
NATIVE(jlong, sdf_UndoManager_GetNextUndoSnapshot, jlong manager) {
  return Call<QOX_UndoManagerGetNextUndoSnapshot>(env, manager);
}
NATIVE(jlong, sdf_UndoManager_Redo, jlong manager) { return Call<QOX_UndoManagerRedo>(env, manager); }
NATIVE(jboolean, sdf_UndoManager_CanRedo, jlong manager) { return Call<QOX_UndoManagerCanRedo>(env, manager); }
NATIVE(jlong, sdf_UndoManager_GetNextRedoSnapshot, jlong manager) {
  return Call<QOX_UndoManagerGetNextRedoSnapshot>(env, manager);
}
NATIVE(jlong, sdf_UndoManager_DiscardAllSnapshots, jlong manager) {
  return Call<QOX_UndoManagerDiscardAllSnapshots>(env, manager);
}
