// Files in memory that Java writes or reads piece by piece.
#pragma once

#include <algorithm>

#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "jni/frame/Values.h"

namespace qox::java {

// The first bytes of an array, as many as it has
inline void WriteMemory(JNIEnv* env, jlong filter, jbyteArray data, jint size) {
  if (!data) return;
  auto& memory = *reinterpret_cast<Filters::Filter*>(filter);
  const Elements<jbyteArray> bytes(env, data);
  Filters::FilterWriter writer(memory);
  writer.WriteBuffer(reinterpret_cast<const uint8_t*>(bytes.data.get()), std::clamp(size, 0, bytes.size));
  writer.Flush();
}

// Where a file lies: its first byte and the one behind its last
inline jlongArray NewRange(JNIEnv* env, std::span<const uint8_t> file) {
  const jlong range[] = {reinterpret_cast<jlong>(file.data()), reinterpret_cast<jlong>(file.data() + file.size())};
  return NewArray(env, range);
}

}  // namespace qox::java
