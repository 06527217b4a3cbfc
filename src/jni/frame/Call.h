// The frame of every native method of the Java classes:
//
//   NATIVE(jint, pdf_Page_GetRotation, jlong page) { return Call<QOX_PageGetRotation>(env, page); }
//
// `Call` converts the arguments to those of the C function, and gives back what that leaves behind its last pointers.
// A failure becomes a Java exception and the result zero. So does a null string or array, but without an exception: the
// public methods of the classes have refused it before. What the types of Java can't tell is converted in Values.h.
#pragma once

#include <jni.h>

#include <tuple>
#include <type_traits>

#include "api/frame/ErrorScope.h"
#include "jni/frame/Callback.h"
#include "jni/frame/Values.h"

#define NATIVE(result, name, ...)                                                           \
  extern "C" JNIEXPORT result JNICALL Java_com_kavello_##name([[maybe_unused]] JNIEnv* env, \
                                                              jclass __VA_OPT__(, ) __VA_ARGS__)

namespace qox::java {

// Turns the C++ exception that is being handled into one of Java.
void ThrowToJava(JNIEnv* env) noexcept;

[[noreturn]] void Rethrow(const api::ErrorScope& scope, QOX_Exception error);

struct ThrowLate {
  ~ThrowLate() {
    if (frame.thrown) [[unlikely]]
      Throw();
  }
  void Throw() const noexcept;

  JNIEnv* env;
  Frame& frame;
};

template <class Function>
void Check(Function&& function) {
  api::ErrorScope scope;
  if (const QOX_Exception error = function()) Rethrow(scope, error);
}

// Runs the body of a native method: no C++ exception leaves it. One of a Java method that the library has called gets
// out even when the library went on without it.
template <class Body>
auto Enter(JNIEnv* env, Body&& body) {
  Frame frame;
  const ThrowLate late{env, frame};
  try {
    return body();
  } catch (const NothingToDo&) {
  } catch (...) {
    ThrowToJava(env);
  }
  return decltype(body())();
}

// Converts the arguments of Java one after the other, each for the parameters that follow those `before`, and calls
// `then` with all of them.
template <class Parameters, class Then, class... Before>
auto WithArguments(JNIEnv*, Then& then, const std::tuple<Before...>& before) {
  return std::apply(then, before);
}
template <class Parameters, class Then, class... Before, class Java, class... Rest>
auto WithArguments(JNIEnv* env, Then& then, const std::tuple<Before...>& before, Java given, Rest... rest) {
  Argument<std::tuple_element_t<sizeof...(Before), Parameters>, Java> argument(env, given);
  return WithArguments<Parameters>(env, then, std::tuple_cat(before, argument.Get()), rest...);
}

// The type that Java gets, when the glue names it: an array can hold what the types of C don't tell.
struct AsItIs {};

template <class Result, auto Function, class Parameters, class Outputs, size_t... I, class... Java>
auto CallInto(JNIEnv* env, Outputs&& outputs, std::index_sequence<I...>, Java... given) {
  auto call = [&](auto... arguments) {
    Check([&] { return Function(arguments..., std::get<I>(outputs).Get()...); });
    if constexpr (!std::is_same_v<Result, AsItIs>) {  // results may lie in an argument, as names do in a font
      return ToJavaAs<Result>(env, std::get<I>(outputs).value...);
    } else if constexpr (sizeof...(I) == 1) {
      return ToJava(env, std::get<0>(outputs));
    } else {
      static_assert(sizeof...(I) == 0, "several results need a type");
    }
  };
  return WithArguments<Parameters>(env, call, std::tuple<>(), given...);
}

template <class Result, auto Function, class... C, class... Java>
auto CallAs(JNIEnv* env, QOX_Exception (*)(C...), Java... given) {
  using Parameters = std::tuple<C...>;
  using Outputs = OutputsFrom<ParameterCount<Parameters, 0, Java...>(), C...>;
  return CallInto<Result, Function, Parameters>(env, Outputs(), std::make_index_sequence<std::tuple_size_v<Outputs>>(),
                                                given...);
}

template <auto Function, class... Java>
auto Call(JNIEnv* env, Java... given) {
  return Enter(env, [&] { return CallAs<AsItIs, Function>(env, Function, given...); });
}
template <class Result, auto Function, class... Java>
Result CallFor(JNIEnv* env, Java... given) {
  return Enter(env, [&] { return CallAs<Result, Function>(env, Function, given...); });
}

}  // namespace qox::java
