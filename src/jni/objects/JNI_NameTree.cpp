#include "com_kavello_sdf_NameTree.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, sdf_NameTree_Create, jlong doc, jstring name) { return Call<QOX_NameTreeCreate>(env, doc, name); }
NATIVE(jlong, sdf_NameTree_Find, jlong doc, jstring name) { return Call<QOX_NameTreeFind>(env, doc, name); }
NATIVE(jboolean, sdf_NameTree_IsValid, jlong tree) { return Call<QOX_NameTreeIsValid>(env, tree); }
NATIVE(jlong, sdf_NameTree_GetValue, jlong tree, jbyteArray key) { return Call<QOX_NameTreeGetValue>(env, tree, key); }
NATIVE(jlong, sdf_NameTree_GetIterator__J_3B, jlong tree, jbyteArray key) {
  return Call<QOX_NameTreeGetIterator>(env, tree, key);
}
NATIVE(jlong, sdf_NameTree_GetIterator__J, jlong tree) { return Call<QOX_NameTreeGetIteratorBegin>(env, tree); }
NATIVE(void, sdf_NameTree_Put, jlong tree, jbyteArray key, jlong value) {
  Call<QOX_NameTreePut>(env, tree, key, value);
}
NATIVE(void, sdf_NameTree_Erase__J_3B, jlong tree, jbyteArray key) { Call<QOX_NameTreeEraseKey>(env, tree, key); }
NATIVE(void, sdf_NameTree_Erase__JJ, jlong tree, jlong position) { Call<QOX_NameTreeErase>(env, tree, position); }
