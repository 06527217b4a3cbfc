// New handles for values of the library: each owns a copy, which the caller frees with the Destroy function of its
// family.
#pragma once

#include <vector>

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/PolyVector.h"

namespace qox::api {

template <class Handle, class Value>
Handle NewObject(Value value) {
  return reinterpret_cast<Handle>(new Value(std::move(value)));
}
// A second handle; null for null.
template <class Value, class Handle>
Handle CopyObject(Handle handle) {
  return handle ? NewObject<Handle>(Unwrap<const Value>(handle)) : nullptr;
}
// Frees what the target was before.
template <class Value, class Handle>
void AssignObject(Handle source, Handle* target) {
  Handle& to = Unwrap<Handle>(target);
  if (source != to) Take<Value>(std::exchange(to, CopyObject<Value>(source)));
}
template <class Value, class Handle>
QOX_Exception Destroy(Handle handle) {
  return Guard([&] { Take<Value>(handle); });
}

inline QOX_Vector NewVector(std::vector<unsigned char> bytes) {
  return NewHandle(std::make_unique<PolyVectorByte>(std::move(bytes)));
}
// Handles that the caller frees one by one.
template <class Handle, class Value>
QOX_Vector NewVector(const std::vector<Value>& values) {
  std::vector<Handle> handles;
  handles.reserve(values.size());
  for (const Value& value : values) handles.push_back(NewObject<Handle>(value));
  return NewHandle(std::make_unique<PolyVectorBase<Handle>>(std::move(handles)));
}
// Strings that go with the vector.
inline QOX_Vector NewVector(const std::vector<UString>& texts) {
  std::vector<QOX_UString> handles;
  handles.reserve(texts.size());
  for (const UString& text : texts) handles.push_back(NewHandle(text));
  return NewHandle(std::make_unique<PolyVectorUString>(std::move(handles)));
}

}  // namespace qox::api
