#include "com_kavello_sdf_DocSnapshot.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, sdf_DocSnapshot_IsValid, jlong snapshot) { return Call<QOX_DocSnapshotIsValid>(env, snapshot); }
NATIVE(jint, sdf_DocSnapshot_GetHash, jlong snapshot) { return Call<QOX_DocSnapshotGetHash>(env, snapshot); }
NATIVE(jboolean, sdf_DocSnapshot_Equals, jlong snapshot, jlong other) {
  return Call<QOX_DocSnapshotEquals>(env, snapshot, other);
}
NATIVE(void, sdf_DocSnapshot_Destroy, jlong snapshot) { Call<QOX_DocSnapshotDestroy>(env, snapshot); }
