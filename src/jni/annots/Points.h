// Points, corners and colours of annotations, of which Java asks for each number.
#pragma once

#include "jni/frame/Call.h"

namespace qox::java {

// Fits getters that take the annotation, any number of indices and then an output point. The
// indices keep their order, so an ink point passes path and then index. A point left unwritten
// stays (0, 0).
template <auto Function, class... Index>
QOX_Point PointOf(JNIEnv* env, jlong annot, Index... index) {
  return Enter(env, [&] {
    QOX_Point point = {};
    Check([&] { return Function(reinterpret_cast<QOX_Annot>(annot), static_cast<uint32_t>(index)..., &point); });
    return point;
  });
}
// Same scheme as PointOf, but for four corners and exactly one index.
template <auto Function>
QOX_QuadPoint QuadOf(JNIEnv* env, jlong annot, jint index) {
  return Enter(env, [&] {
    QOX_QuadPoint quad = {};
    Check([&] { return Function(reinterpret_cast<QOX_Annot>(annot), static_cast<uint32_t>(index), &quad); });
    return quad;
  });
}

// Returns the colour and drops the count that arrives with it.
template <auto Function>
jlong ColorOf(JNIEnv* env, jlong annot) {
  return Enter(env, [&] {
    Output<QOX_ColorPt*> color;
    int32_t count = 0;
    Check([&] { return Function(reinterpret_cast<QOX_Annot>(annot), color.Get(), &count); });
    return ToJava(env, color);
  });
}
// Repeats the fetch of ColorOf but returns the count. The colour still needs an output, since
// Function writes both.
template <auto Function>
jint ColorCountOf(JNIEnv* env, jlong annot) {
  return Enter(env, [&] {
    Output<QOX_ColorPt*> color;
    int32_t count = 0;
    Check([&] { return Function(reinterpret_cast<QOX_Annot>(annot), color.Get(), &count); });
    return jint{count};
  });
}

}  // namespace qox::java
