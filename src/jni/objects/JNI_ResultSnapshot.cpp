#include "com_kavello_sdf_ResultSnapshot.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, sdf_ResultSnapshot_CurrentState, jlong step) { return Call<QOX_ResultSnapshotCurrentState>(env, step); }
NATIVE(jlong, sdf_ResultSnapshot_PreviousState, jlong step) { return Call<QOX_ResultSnapshotPreviousState>(env, step); }
NATIVE(jboolean, sdf_ResultSnapshot_IsOk, jlong step) { return Call<QOX_ResultSnapshotIsOk>(env, step); }
NATIVE(jboolean, sdf_ResultSnapshot_IsNullTransition, jlong step) {
  return Call<QOX_ResultSnapshotIsNullTransition>(env, step);
}
NATIVE(void, sdf_ResultSnapshot_Destroy, jlong step) { Call<QOX_ResultSnapshotDestroy>(env, step); }
