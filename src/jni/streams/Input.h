// Data that the library reads from a filter of Java's, which stays as it is.
#pragma once

#include "jni/frame/Call.h"

namespace qox::java {

// Another reader of the same data, from their beginning, for a function that takes it over
inline jlong NewInput(jlong filter) {
  QOX_Filter input = nullptr;
  Check([&] { return QOX_FilterCreateInputIterator(reinterpret_cast<QOX_Filter>(filter), &input); });
  return reinterpret_cast<jlong>(input);
}

}  // namespace qox::java
