#include "com_kavello_sdf_NumberTree.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, sdf_NumberTree_NumberTreeCreate, jlong dict) { return Call<QOX_NumberTreeCreate>(env, dict); }
NATIVE(jboolean, sdf_NumberTree_IsValid, jlong tree) { return Call<QOX_NumberTreeIsValid>(env, tree); }
NATIVE(jlong, sdf_NumberTree_GetValue, jlong tree, jlong key) { return Call<QOX_NumberTreeGetValue>(env, tree, key); }
NATIVE(jlong, sdf_NumberTree_GetIterator__JJ, jlong tree, jlong key) {
  return Call<QOX_NumberTreeGetIterator>(env, tree, key);
}
NATIVE(jlong, sdf_NumberTree_GetIterator__J, jlong tree) { return Call<QOX_NumberTreeGetIteratorBegin>(env, tree); }
NATIVE(void, sdf_NumberTree_Put, jlong tree, jlong key, jlong value) { Call<QOX_NumberTreePut>(env, tree, key, value); }
NATIVE(void, sdf_NumberTree_Erase, jlong tree, jlong key) { Call<QOX_NumberTreeEraseKey>(env, tree, key); }
NATIVE(void, sdf_NumberTree_EraseIt, jlong tree, jlong position) { Call<QOX_NumberTreeErase>(env, tree, position); }
