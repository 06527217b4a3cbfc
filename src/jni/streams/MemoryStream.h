// Files in memory that Java writes or reads piece by piece.
#pragma once

#include <algorithm>

#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "jni/frame/Call.h"
#include "sdf/doc/Document.h"

namespace qox::java {

// The first bytes of an array, as many as it has
inline void WriteMemory(JNIEnv* env, jlong filter, jbyteArray data, jint size) {
  Enter(env, [&] {
    const Elements<jbyteArray> bytes(env, data);
    Filters::FilterWriter writer(*reinterpret_cast<Filters::Filter*>(filter));
    writer.WriteBuffer(reinterpret_cast<const uint8_t*>(bytes.data.get()), std::clamp(size, 0, bytes.size));
    writer.Flush();
  });
}

// Opens such a file with a C function that takes the filter over.
template <auto Create>
jlong OpenMemory(JNIEnv* env, jlong filter) {
  reinterpret_cast<Filters::MemoryFilter*>(filter)->SetAsInputFilter();
  return Call<Create>(env, filter);
}

// Where a file lies that a document was saved into: its first byte and the one behind its last, for as long as the
// filter behind them is kept, whatever becomes of the document.
inline jlongArray NewRange(JNIEnv* env, jlong doc, std::span<const uint8_t> file) {
  std::unique_ptr<Filters::Filter> keeper =
      reinterpret_cast<SDF::Document*>(doc)->source->CreateInputIterator();
  const jlong range[] = {reinterpret_cast<jlong>(file.data()), reinterpret_cast<jlong>(file.data() + file.size()),
                         reinterpret_cast<jlong>(keeper.get())};
  const jlongArray result = NewArray(env, range);
  keeper.release();
  return result;
}

}  // namespace qox::java
