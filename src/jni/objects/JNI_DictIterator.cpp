#include "com_kavello_sdf_DictIterator.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, sdf_DictIterator_HasCurrent, jlong iterator) {
  return Call<QOX_DictIteratorHasCurrent>(env, iterator);
}
NATIVE(jboolean, sdf_DictIterator_HasNext, jlong iterator) { return Call<QOX_DictIteratorHasNext>(env, iterator); }
NATIVE(jlong, sdf_DictIterator_Key, jlong iterator) { return Call<QOX_DictIteratorKey>(env, iterator); }
NATIVE(jlong, sdf_DictIterator_Value, jlong iterator) { return Call<QOX_DictIteratorValue>(env, iterator); }
NATIVE(void, sdf_DictIterator_Next, jlong iterator) { Call<QOX_DictIteratorNext>(env, iterator); }
NATIVE(void, sdf_DictIterator_Destroy, jlong iterator) { Call<QOX_DictIteratorDestroy>(env, iterator); }
