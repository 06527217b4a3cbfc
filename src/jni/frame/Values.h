// Values on their way between Java and C: one conversion for each type.
#pragma once

#include <jni.h>

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <tuple>
#include <type_traits>
#include <vector>

#include "api/frame/Handles.h"
#include "base/values/ColorPt.h"
#include "lumosa/lumosa.h"

namespace qox::java {

// Ends a native method with zero: an argument is null, or Java has an exception of its own for the caller.
struct NothingToDo {};

std::u16string ReadString(JNIEnv* env, jstring text);
std::string ReadUtf8(JNIEnv* env, jstring text);
std::vector<std::u16string> ReadStrings(JNIEnv* env, jobjectArray texts);

jstring NewString(JNIEnv* env, const UString& text);
jobjectArray NewStrings(JNIEnv* env, std::span<const QOX_UString> texts);
jbyteArray NewArray(JNIEnv* env, std::span<const uint8_t> values);
jintArray NewArray(JNIEnv* env, std::span<const jint> values);
jlongArray NewArray(JNIEnv* env, std::span<const jlong> values);
jdoubleArray NewArray(JNIEnv* env, std::span<const double> values);

// An object of one of our classes. Its constructor takes a handle over.
template <class... Java>
jobject NewObject(JNIEnv* env, const char* class_name, const char* signature, Java... arguments) {
  const jclass type = env->FindClass(class_name);
  const jmethodID create = type ? env->GetMethodID(type, "<init>", signature) : nullptr;
  const jobject object = create ? env->NewObject(type, create, arguments...) : nullptr;
  if (!object) throw NothingToDo();
  return object;
}

// An argument from Java, as one or more parameters of the C function want it, for the length of the call
template <class C, class Java>
struct Argument {
  static constexpr size_t kParameters = 1;
  Argument(JNIEnv*, Java given) : value(Convert(given)) {}
  static C Convert(Java given) {
    if constexpr (std::is_pointer_v<C>)
      return reinterpret_cast<C>(given);
    else if constexpr (std::is_class_v<C>)  // Java has the address of the record
      return *reinterpret_cast<const C*>(given);
    else
      return static_cast<C>(given);
  }
  std::tuple<C> Get() const { return {value}; }

  C value;
};
template <>
struct Argument<QOX_UString, jstring> {
  static constexpr size_t kParameters = 1;
  Argument(JNIEnv* env, jstring given) : text(ReadString(env, given)) {}
  std::tuple<QOX_UString> Get() { return {reinterpret_cast<QOX_UString>(&text)}; }

  std::u16string text;
};
template <>
struct Argument<const char*, jstring> {
  static constexpr size_t kParameters = 1;
  Argument(JNIEnv* env, jstring given) : text(ReadUtf8(env, given)) {}
  std::tuple<const char*> Get() const { return {text.c_str()}; }

  std::string text;
};

// One that may be null
struct OptionalText {
  jstring text;
};
template <>
struct Argument<const char*, OptionalText> {
  static constexpr size_t kParameters = 1;
  Argument(JNIEnv* env, OptionalText given) {
    if (given.text) text = ReadUtf8(env, given.text);
  }
  std::tuple<const char*> Get() const { return {text ? text->c_str() : nullptr}; }

  std::optional<std::string> text;
};

template <>
struct Argument<const QOX_Unicode*, jstring> {
  static constexpr size_t kParameters = 2;
  Argument(JNIEnv* env, jstring given) : text(ReadString(env, given)) {}
  std::tuple<const QOX_Unicode*, jsize> Get() const {
    return {reinterpret_cast<const QOX_Unicode*>(text.data()), static_cast<jsize>(text.size())};
  }

  std::u16string text;
};

// Fonts and colours are objects of documents in Java, and records that stand for them in C.
template <class C>
struct ViewOf;
template <>
struct ViewOf<QOX_Font> {
  static constexpr auto Create = &QOX_FontCreateFromObj;
  static constexpr auto Destroy = &QOX_FontDestroy;
  static constexpr auto GetObject = &QOX_FontGetSDFObj;
};
template <>
struct ViewOf<QOX_ColorSpace> {
  static constexpr auto Create = &QOX_ColorSpaceCreate;
  static constexpr auto Destroy = &QOX_ColorSpaceDestroy;
  static constexpr auto GetObject = &QOX_ColorSpaceGetSDFObj;
};
template <>
struct ViewOf<QOX_Shading> {
  static constexpr auto Create = &QOX_ShadingCreate;
  static constexpr auto Destroy = &QOX_ShadingDestroy;
  static constexpr auto GetObject = &QOX_ShadingGetSDFObj;
};
template <>
struct ViewOf<QOX_PatternColor> {
  static constexpr auto Create = &QOX_PatternColorCreate;
  static constexpr auto Destroy = &QOX_PatternColorDestroy;
  static constexpr auto GetObject = &QOX_PatternColorGetSDFObj;
};
template <class C>
concept IsView = requires {
  ViewOf<C>::Create;
};

// Runs a C function, and throws its error as the exception that it was.
template <class Function>
void Check(Function&& function);

template <IsView C>
struct Argument<C, jlong> {
  static constexpr size_t kParameters = 1;
  Argument(JNIEnv*, jlong object) {
    Check([&] { return ViewOf<C>::Create(reinterpret_cast<QOX_Obj>(object), &view); });
  }
  ~Argument() { ViewOf<C>::Destroy(view); }
  Argument(const Argument&) = delete;
  std::tuple<C> Get() const { return {view}; }

  C view = nullptr;
};

// Settings for one call, which Java gives as a dictionary; zero for none
template <>
struct Argument<const QOX_OptionBase*, jlong> {
  static constexpr size_t kParameters = 1;
  Argument(JNIEnv*, jlong dict) : options{reinterpret_cast<const void*>(dict), QOX_OptionDict} {}
  std::tuple<const QOX_OptionBase*> Get() const { return {options.m_options ? &options : nullptr}; }

  QOX_OptionBase options;
};

// The elements of an array, copied: the virtual machine can go on with the array itself.
template <class Array>
struct Elements {
  using Type =
      std::conditional_t<std::is_same_v<Array, jbyteArray>, jbyte,
                         std::conditional_t<std::is_same_v<Array, jintArray>, jint,
                                            std::conditional_t<std::is_same_v<Array, jlongArray>, jlong, jdouble>>>;

  Elements(JNIEnv* env, Array array) {
    if (!array) throw NothingToDo();
    size = env->GetArrayLength(array);
    data.reset(new Type[size]);
    if constexpr (std::is_same_v<Type, jbyte>) env->GetByteArrayRegion(array, 0, size, data.get());
    if constexpr (std::is_same_v<Type, jint>) env->GetIntArrayRegion(array, 0, size, data.get());
    if constexpr (std::is_same_v<Type, jlong>) env->GetLongArrayRegion(array, 0, size, data.get());
    if constexpr (std::is_same_v<Type, jdouble>) env->GetDoubleArrayRegion(array, 0, size, data.get());
  }

  jsize size;
  std::unique_ptr<Type[]> data;
};
template <class C, class Array>
requires std::is_convertible_v<Array, jarray>
struct Argument<C, Array> {
  static constexpr size_t kParameters = 2;
  Argument(JNIEnv* env, Array given) : elements(env, given) {}
  std::tuple<C, jsize> Get() const { return {reinterpret_cast<C>(elements.data.get()), elements.size}; }

  Elements<Array> elements;
};
template <>
struct Argument<QOX_ByteString, jbyteArray> {
  static constexpr size_t kParameters = 1;
  Argument(JNIEnv* env, jbyteArray given) : elements(env, given) {}
  std::tuple<QOX_ByteString> Get() const {
    return {{reinterpret_cast<const uint8_t*>(elements.data.get()), static_cast<uint32_t>(elements.size)}};
  }

  Elements<jbyteArray> elements;
};
template <>
struct Argument<const QOX_UString*, jobjectArray> {
  static constexpr size_t kParameters = 2;
  Argument(JNIEnv* env, jobjectArray given) : texts(ReadStrings(env, given)) {
    for (std::u16string& text : texts) handles.push_back(reinterpret_cast<QOX_UString>(&text));
  }
  std::tuple<const QOX_UString*, jsize> Get() const { return {handles.data(), static_cast<jsize>(handles.size())}; }

  std::vector<std::u16string> texts;
  std::vector<QOX_UString> handles;
};

// How many parameters of the C function these arguments are.
template <class Parameters, size_t at = 0>
constexpr size_t ParameterCount() {
  return at;
}
template <class Parameters, size_t at = 0, class Java, class... Rest>
constexpr size_t ParameterCount() {
  constexpr size_t next = at + Argument<std::tuple_element_t<at, Parameters>, Java>::kParameters;
  return ParameterCount<Parameters, next, Rest...>();
}

// What the C function leaves behind one of its last pointers. A record stays where it was filled: the Java class frees
// it.
template <class Pointer>
struct Output {
  using Type = std::remove_pointer_t<Pointer>;
  static constexpr bool kIsRecord = std::is_class_v<Type>;
  std::conditional_t<kIsRecord, std::unique_ptr<Type>, Type> value{};

  Output() {
    if constexpr (kIsRecord) value = std::make_unique<Type>();
  }
  Pointer Get() {
    if constexpr (kIsRecord)
      return value.get();
    else
      return &value;
  }
};

// A colour points into itself, so it must be made as one.
template <>
struct Output<QOX_ColorPt*> {
  static constexpr bool kIsRecord = true;
  QOX_ColorPt* Get() { return reinterpret_cast<QOX_ColorPt*>(value.get()); }

  std::unique_ptr<PDF::ColorPt> value = std::make_unique<PDF::ColorPt>();
};

// Those of all parameters from a place on
template <size_t first, class... C>
struct OutputList;
template <class... C>
struct OutputList<0, C...> {
  using Type = std::tuple<Output<C>...>;
};
template <size_t first, class C, class... Rest>
requires(first > 0) struct OutputList<first, C, Rest...> : OutputList<first - 1, Rest...> {
};
template <size_t first, class... C>
using OutputsFrom = typename OutputList<first, C...>::Type;

// A document that Java knows keeps what its containers let go: see KeptObjects.h. Null is allowed.
void KeepObjects(SDF::Document* doc);

template <class Pointer>
auto ToJava(JNIEnv* env, Output<Pointer>& output) {
  using C = std::remove_pointer_t<Pointer>;
  auto& value = output.value;
  if constexpr (Output<Pointer>::kIsRecord) {
    return reinterpret_cast<jlong>(value.release());
  } else if constexpr (std::is_same_v<C, QOX_SDFDoc> || std::is_same_v<C, QOX_ObjSet>) {
    KeepObjects(reinterpret_cast<SDF::Document*>(value));
    return reinterpret_cast<jlong>(value);
  } else if constexpr (std::is_same_v<C, QOX_UString>) {
    const std::unique_ptr<std::remove_pointer_t<QOX_UString>, decltype(&QOX_UStringDestroy)> owner(value,
                                                                                                   &QOX_UStringDestroy);
    return value ? NewString(env, api::Text(value)) : nullptr;
  } else if constexpr (IsView<C>) {
    const std::unique_ptr<std::remove_pointer_t<C>, decltype(ViewOf<C>::Destroy)> owner(value, ViewOf<C>::Destroy);
    QOX_Obj object = nullptr;
    if (value) Check([&] { return ViewOf<C>::GetObject(value, &object); });
    return reinterpret_cast<jlong>(object);
  } else if constexpr (std::is_same_v<C, const char*>) {
    return value ? NewString(env, UString(StringRef(value))) : nullptr;
  } else if constexpr (std::is_pointer_v<C>) {
    return reinterpret_cast<jlong>(value);
  } else if constexpr (std::is_same_v<C, bool>) {
    return static_cast<jboolean>(value);
  } else if constexpr (std::is_floating_point_v<C>) {
    return static_cast<jdouble>(value);
  } else if constexpr (sizeof(C) == sizeof(jlong) || std::is_same_v<C, uint32_t>) {
    return static_cast<jlong>(value);
  } else {
    return static_cast<jint>(value);
  }
}

// The elements of a vector, which ends here. Handles among them are the caller's.
template <class Array>
Array ToJavaAs(JNIEnv* env, QOX_Vector vector) {
  const std::unique_ptr<std::remove_pointer_t<QOX_Vector>, decltype(&QOX_VectorDestroy)> owner(
      vector, std::is_same_v<Array, jlongArray> ? &QOX_VectorDestroyKeepContents : &QOX_VectorDestroy);
  uint32_t size = 0;
  void* data = nullptr;
  QOX_VectorGetSize(vector, &size);
  QOX_VectorGetData(vector, &data);
  if constexpr (std::is_same_v<Array, jobjectArray>)
    return NewStrings(env, {static_cast<const QOX_UString*>(data), size});
  else if constexpr (std::is_same_v<Array, jbyteArray>)
    return NewArray(env, std::span(static_cast<const uint8_t*>(data), size));
  else
    return NewArray(env, std::span(static_cast<const typename Elements<Array>::Type*>(data), size));
}
template <class Array, class Value, class Size>
requires std::is_integral_v<Size> Array ToJavaAs(JNIEnv* env, const Value* values, Size size) {
  return NewArray(env, std::span(values, static_cast<size_t>(size)));
}
template <class Array, class... Numbers>
requires(std::is_same_v<Numbers, double>&&...) Array ToJavaAs(JNIEnv* env, Numbers... numbers) {
  const double all[] = {numbers...};
  return NewArray(env, all);
}

}  // namespace qox::java
