// The frame of every native method of the Java classes:
//
//   NATIVE(jint, pdf_Page_GetRotation, jlong page) { return Call<QOX_PageGetRotation>(env, page); }
//
// `Call` converts the arguments to those of the C function, and gives back what that leaves behind its last pointer.
// A failure becomes a Java exception and the result zero. So does a null string, but without an exception: the public
// methods of the classes have refused it before.
#pragma once

#include <jni.h>

#include <tuple>
#include <type_traits>
#include <vector>

#include "api/frame/ErrorScope.h"
#include "api/frame/Handles.h"
#include "lumosa/lumosa.h"

#define NATIVE(result, name, ...)                                                           \
  extern "C" JNIEXPORT result JNICALL Java_com_kavello_##name([[maybe_unused]] JNIEnv* env, \
                                                              jclass __VA_OPT__(, ) __VA_ARGS__)

namespace qox::java {

// Ends a native method with zero: an argument is null, or Java has an exception of its own for the caller.
struct NothingToDo {};

// Turns the C++ exception that is being handled into one of Java.
void ThrowToJava(JNIEnv* env) noexcept;

[[noreturn]] void Rethrow(const api::ErrorScope& scope, QOX_Exception error);

// Runs a C function, and throws its error as the exception that it was.
template <class Function>
void Check(Function&& function) {
  api::ErrorScope scope;
  if (const QOX_Exception error = function()) Rethrow(scope, error);
}

// Runs the body of a native method: no C++ exception leaves it.
template <class Body>
auto Enter(JNIEnv* env, Body&& body) {
  try {
    return body();
  } catch (const NothingToDo&) {
  } catch (...) {
    ThrowToJava(env);
  }
  return decltype(body())();
}

std::u16string ReadString(JNIEnv* env, jstring text);
std::vector<uint8_t> ReadBytes(JNIEnv* env, jbyteArray array);
jstring NewString(JNIEnv* env, const UString& text);
jbyteArray NewBytes(JNIEnv* env, const uint8_t* data, uint64_t size);

// An argument from Java, as the C function wants it, for the length of the call
template <class C, class Java>
struct Argument {
  Argument(JNIEnv*, Java given) : value(Convert(given)) {}
  static C Convert(Java given) {
    if constexpr (std::is_pointer_v<C>)
      return reinterpret_cast<C>(given);
    else
      return static_cast<C>(given);
  }
  C Get() const { return value; }

  C value;
};
template <>
struct Argument<QOX_UString, jstring> {
  Argument(JNIEnv* env, jstring given) : text(ReadString(env, given)) {}
  QOX_UString Get() { return reinterpret_cast<QOX_UString>(&text); }

  std::u16string text;
};
template <>
struct Argument<const char*, jstring> {
  Argument(JNIEnv* env, jstring given) : text(UString(UStringRef(ReadString(env, given))).ConvertToUtf8()) {}
  const char* Get() const { return text.c_str(); }

  std::string text;
};

// A result of the C function, as Java wants it
template <class C>
auto ToJava(JNIEnv* env, C value) {
  if constexpr (std::is_same_v<C, QOX_UString>) {
    const std::unique_ptr<std::remove_pointer_t<QOX_UString>, decltype(&QOX_UStringDestroy)> owner(value,
                                                                                                   &QOX_UStringDestroy);
    return NewString(env, api::Text(value));
  } else if constexpr (std::is_same_v<C, const char*>) {
    return NewString(env, UString(StringRef(value)));
  } else if constexpr (std::is_pointer_v<C>) {
    return reinterpret_cast<jlong>(value);
  } else if constexpr (std::is_class_v<C>) {  // a record: a copy, which the Java class frees
    return reinterpret_cast<jlong>(new C(value));
  } else if constexpr (std::is_same_v<C, bool>) {
    return static_cast<jboolean>(value);
  } else if constexpr (std::is_floating_point_v<C>) {
    return static_cast<jdouble>(value);
  } else if constexpr (sizeof(C) == sizeof(jlong)) {
    return static_cast<jlong>(value);
  } else {
    return static_cast<jint>(value);
  }
}

template <auto Function, class... C, class... Java>
auto CallAs(JNIEnv* env, QOX_Exception (*)(C...), Java... given) {
  using Parameters = std::tuple<C...>;
  return [&]<size_t... I>(std::index_sequence<I...>) {
    if constexpr (sizeof...(C) == sizeof...(Java)) {
      Check([&] { return Function(Argument<std::tuple_element_t<I, Parameters>, Java>(env, given).Get()...); });
    } else {
      static_assert(sizeof...(C) == sizeof...(Java) + 1, "one result at most");
      std::remove_pointer_t<std::tuple_element_t<sizeof...(Java), Parameters>> result{};
      Check(
          [&] { return Function(Argument<std::tuple_element_t<I, Parameters>, Java>(env, given).Get()..., &result); });
      return ToJava(env, result);
    }
  }
  (std::index_sequence_for<Java...>());
}

template <auto Function, class... Java>
auto Call(JNIEnv* env, Java... given) {
  return Enter(env, [&] { return CallAs<Function>(env, Function, given...); });
}

}  // namespace qox::java
