#include "api/frame/PolyIterator.h"
#include "com_kavello_common_LumosaIterator.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

static PolyIterator& Of(jlong iterator) { return api::Unwrap<PolyIterator>(reinterpret_cast<QOX_Iterator>(iterator)); }

NATIVE(void, common_LumosaIterator_Destroy, jlong iterator) { Call<QOX_IteratorDestroy>(env, iterator); }
NATIVE(jboolean, common_LumosaIterator_HasNext, jlong iterator) { return Call<QOX_IteratorHasNext>(env, iterator); }
// The element that the iterator steps over; not every kind knows it.
NATIVE(jlong, common_LumosaIterator_Next, jlong iterator) {
  return Enter(env, [&] {
    Of(iterator).RequireItem();
    Of(iterator).Next();
    return reinterpret_cast<jlong>(Of(iterator).GetPrev());
  });
}
// The same, read before: the first word of any element is its handle.
NATIVE(jlong, common_LumosaIterator_NextD, jlong iterator) {
  return Enter(env, [&] {
    Of(iterator).RequireItem();
    const jlong element = *static_cast<const jlong*>(Of(iterator).Current());
    Of(iterator).Next();
    return element;
  });
}
NATIVE(jlong, common_LumosaIterator_Clone, jlong iterator) {
  return Enter(env, [&] { return reinterpret_cast<jlong>(api::NewHandle(Of(iterator).Clone())); });
}
