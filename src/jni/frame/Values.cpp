#include "jni/frame/Values.h"

#include <limits>

#include "sdf/doc/Document.h"
#include "sdf/doc/KeptObjects.h"

namespace qox::java {
namespace {

jsize SizeOfArray(size_t size) {
  QOX_REQUIRE(size <= size_t(std::numeric_limits<jsize>::max()), "An array of Java has no room for %zu elements", size);
  return static_cast<jsize>(size);
}

// Java has an exception when there is no memory for the array.
template <class Array>
Array Made(Array array) {
  if (!array) throw NothingToDo();
  return array;
}

}  // namespace

std::u16string ReadString(JNIEnv* env, jstring text) {
  if (!text) throw NothingToDo();
  std::u16string result(env->GetStringLength(text), 0);
  env->GetStringRegion(text, 0, static_cast<jsize>(result.size()), reinterpret_cast<jchar*>(result.data()));
  return result;
}

// For C strings, which end at a zero. Java has texts with halves of pairs, which UTF-8 hasn't.
std::string ReadUtf8(JNIEnv* env, jstring text) {
  std::u16string units = ReadString(env, text);
  QOX_REQUIRE(units.find(u'\0') == units.npos, "This text can't have the character U+0000");
  for (size_t i = 0; i < units.size(); ++i) {
    if (units[i] >> 11 != 0xD800 >> 11) continue;
    if (units[i] < 0xDC00 && i + 1 < units.size() && units[i + 1] >> 10 == 0xDC00 >> 10)
      ++i;
    else
      units[i] = u'\uFFFD';
  }
  return UString(UStringRef(units)).ConvertToUtf8();
}

std::vector<std::u16string> ReadStrings(JNIEnv* env, jobjectArray texts) {
  if (!texts) throw NothingToDo();
  std::vector<std::u16string> result;
  const jsize size = env->GetArrayLength(texts);
  for (jsize i = 0; i < size; ++i) {
    const jobject text = env->GetObjectArrayElement(texts, i);
    if (!text) env->ThrowNew(env->FindClass("java/lang/NullPointerException"), "A text of the array is null");
    result.push_back(ReadString(env, static_cast<jstring>(text)));
    env->DeleteLocalRef(text);
  }
  return result;
}

jstring NewString(JNIEnv* env, const UString& text) {
  size_t length = text.GetLength();
  while (length && !text.GetBuffer()[length - 1]) --length;  // some programs write the zero behind C strings, too
  return Made(env->NewString(reinterpret_cast<const jchar*>(text.GetBuffer()), SizeOfArray(length)));
}

jobjectArray NewStrings(JNIEnv* env, std::span<const QOX_UString> texts) {
  const jclass type = Made(env->FindClass("java/lang/String"));
  const jobjectArray result = Made(env->NewObjectArray(SizeOfArray(texts.size()), type, nullptr));
  for (size_t i = 0; i < texts.size(); ++i) {
    if (!texts[i]) continue;
    const jstring text = NewString(env, api::Text(texts[i]));
    env->SetObjectArrayElement(result, static_cast<jsize>(i), text);
    env->DeleteLocalRef(text);
  }
  return result;
}

void KeepObjects(SDF::Document* doc) {
  if (doc) doc->Part<SDF::KeptObjects>();
}

jbyteArray NewArray(JNIEnv* env, std::span<const uint8_t> values) {
  const jsize size = SizeOfArray(values.size());
  const jbyteArray result = Made(env->NewByteArray(size));
  env->SetByteArrayRegion(result, 0, size, reinterpret_cast<const jbyte*>(values.data()));
  return result;
}
jintArray NewArray(JNIEnv* env, std::span<const jint> values) {
  const jsize size = SizeOfArray(values.size());
  const jintArray result = Made(env->NewIntArray(size));
  env->SetIntArrayRegion(result, 0, size, values.data());
  return result;
}
jlongArray NewArray(JNIEnv* env, std::span<const jlong> values) {
  const jsize size = SizeOfArray(values.size());
  const jlongArray result = Made(env->NewLongArray(size));
  env->SetLongArrayRegion(result, 0, size, values.data());
  return result;
}
jdoubleArray NewArray(JNIEnv* env, std::span<const double> values) {
  const jsize size = SizeOfArray(values.size());
  const jdoubleArray result = Made(env->NewDoubleArray(size));
  env->SetDoubleArrayRegion(result, 0, size, values.data());
  return result;
}

}  // namespace qox::java
