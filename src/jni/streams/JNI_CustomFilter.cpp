// Filters over streams that Java programs make. The filter and Java share the callback data: the last one frees them.
#include <algorithm>
#include <atomic>

#include "com_kavello_filters_CustomFilter.h"
#include "jni/frame/Call.h"

using namespace qox::java;

namespace {

struct CallbackData {
  // The lookups need object, which is declared first and so is initialised first.
  CallbackData(JNIEnv* env, jobject callbacks)
      : object(env, callbacks),
        seek(object.Find(env, "Seek", "(JI)J")),
        tell(object.Find(env, "Tell", "()J")),
        truncate(object.Find(env, "Truncate", "(J)J")),
        flush(object.Find(env, "Flush", "()J")),
        read(object.Find(env, "Read", "(JJJ)J")),
        write(object.Find(env, "Write", "([B)J")),
        create_input_iterator(object.Find(env, "CreateInputIterator", "()J")),
        destroy(object.Find(env, "Destroy", "()V")) {}

  // The arguments pass through C varargs, which convert nothing for Java: their types must match
  // the method's signature exactly. Seek has (JI)J, so its 32-bit offset is widened to a jlong
  // before it comes here.
  template <class... Arguments>
  jlong Call(jmethodID method, Arguments... arguments) {
    JNIEnv* env = EnterJava();
    const jlong result = env->CallLongMethod(object.Get(), method, arguments...);
    LeaveJava(env);
    return result;
  }

  JavaObject object;
  jmethodID seek, tell, truncate, flush, read, write, create_input_iterator, destroy;
  uint8_t* destination = nullptr;  // of the read in progress, and what is left there
  uint64_t room = 0;
  // One share is the filter's, given up in Destroy, and one is Java's, given up in
  // DestroyCallbackData. The count is atomic, as the two may come from different threads.
  std::atomic<int> owners = 2;
};

CallbackData& Of(void* stream) { return *static_cast<CallbackData*>(stream); }

// Whoever brings the count from 2 over 1 to 0 frees the data, in either order. Null is ignored.
void Leave(CallbackData* data) {
  if (data && --data->owners == 0) delete data;
}

int32_t Seek(void* stream, int32_t offset, int32_t origin) {
  return static_cast<int32_t>(Of(stream).Call(Of(stream).seek, jlong{offset}, jint{origin}));
}
int64_t Tell(void* stream) { return Of(stream).Call(Of(stream).tell); }
int64_t Truncate(void* stream, int64_t size) { return Of(stream).Call(Of(stream).truncate, jlong{size}); }
int32_t Flush(void* stream) { return static_cast<int32_t>(Of(stream).Call(Of(stream).flush)); }

// Java does not return the bytes: it gets the stream's address and passes it to AfterRead, which
// copies into destination and lowers room. If 4096 bytes are wanted and 1000 arrive, room ends at
// 3096 and the result is 1000. Clearing destination makes a later AfterRead do nothing.
uint64_t Read(void* to, uint64_t size, uint64_t count, void* stream) {
  CallbackData& data = Of(stream);
  const uint64_t wanted = size * count;
  data.destination = static_cast<uint8_t*>(to);
  data.room = wanted;
  data.Call(data.read, static_cast<jlong>(size), static_cast<jlong>(count), reinterpret_cast<jlong>(stream));
  data.destination = nullptr;
  return wanted - data.room;
}

// Nothing to write means no call into Java. A negative answer from Java becomes 0, since the
// unsigned result would otherwise be huge.
uint64_t Write(const void* from, uint64_t size, uint64_t count, void* stream) {
  if (!from || !count) return 0;
  JNIEnv* env = EnterJava();
  const jbyteArray bytes = NewArray(env, std::span(static_cast<const uint8_t*>(from), size * count));
  const jlong written = env->CallLongMethod(Of(stream).object.Get(), Of(stream).write, bytes);
  env->DeleteLocalRef(bytes);
  LeaveJava(env);
  return static_cast<uint64_t>(std::max(written, jlong{0}));
}

QOX_Filter CreateInputIterator(void* stream) {
  return reinterpret_cast<QOX_Filter>(Of(stream).Call(Of(stream).create_input_iterator));
}

// Java is told first, because Leave may free the object that is called. Without a Java environment
// the call is skipped, but the filter's share is still given up.
void Destroy(void* stream) {
  if (JNIEnv* env = FindJava()) {
    env->CallVoidMethod(Of(stream).object.Get(), Of(stream).destroy);
    KeepException(env);
  }
  Leave(&Of(stream));
}

// The entries are matched by position, so their order must be that of the fields in
// QOX_FilterCallbacks.
constexpr QOX_FilterCallbacks kCallbacks = {Seek, Tell, Truncate, Flush, Read, Write, CreateInputIterator, Destroy};

}  // namespace

// Returns two handles, the filter and then the callback data. The unique_ptr frees the data if the
// filter cannot be created; release comes after Check, when the two shares take over.
NATIVE(jlongArray, filters_CustomFilter_CustomFilterCreate, jobject callbacks, jint mode) {
  return Enter(env, [&] {
    auto data = std::make_unique<CallbackData>(env, callbacks);
    QOX_Filter filter = nullptr;
    Check([&] { return QOX_FilterCreateCustomWithStruct(mode, data.get(), &kCallbacks, &filter); });
    const jlong created[] = {reinterpret_cast<jlong>(filter), reinterpret_cast<jlong>(data.release())};
    return NewArray(env, created);
  });
}
// Runs inside Read and may be called several times for one read, as destination and room move on.
// The size is the least of count, the room left and the buffer's length: 500, 300 and 400 copy 300
// bytes.
NATIVE(void, filters_CustomFilter_AfterRead, jobject, jbyteArray buffer, jlong count, jlong callback_data) {
  auto* data = reinterpret_cast<CallbackData*>(callback_data);
  if (!data || !data->destination || count < 1 || !buffer) return;
  const auto size =
      static_cast<jsize>(std::min<uint64_t>({uint64_t(count), data->room, uint64_t(env->GetArrayLength(buffer))}));
  env->GetByteArrayRegion(buffer, 0, size, reinterpret_cast<jbyte*>(data->destination));
  data->destination += size;
  data->room -= size;
}
NATIVE(void, filters_CustomFilter_Destroy, jlong filter) { Call<QOX_FilterDestroy>(env, filter); }
NATIVE(void, filters_CustomFilter_DestroyCallbackData, jlong data) { Leave(reinterpret_cast<CallbackData*>(data)); }
