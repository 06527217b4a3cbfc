// Parts of texts on their way to Java.
#pragma once

#include "jni/frame/Call.h"

namespace qox::java {

using HighlightsOwner = std::unique_ptr<std::remove_pointer_t<QOX_Highlights>, decltype(&QOX_HighlightsDestroy)>;

// An empty set, which ends here unless Java takes it over
inline HighlightsOwner NewHighlights() {
  QOX_Highlights highlights = nullptr;
  Check([&] { return QOX_HighlightsCreate(&highlights); });
  return {highlights, &QOX_HighlightsDestroy};
}

// Where text stands: eight numbers for each of its areas
template <auto Function, class Text>
jdoubleArray QuadsOf(JNIEnv* env, Text text) {
  return Enter(env, [&] {
    const double* quads = nullptr;
    std::conditional_t<std::is_same_v<Text, QOX_TextRange>, int32_t, uint32_t> count = 0;
    Check([&] { return Function(text, &quads, &count); });
    return NewArray(env, std::span(quads, size_t{8} * static_cast<size_t>(count)));
  });
}

}  // namespace qox::java
