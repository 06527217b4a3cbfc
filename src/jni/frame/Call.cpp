// What the frame of the native methods does for all of them: exceptions, strings and arrays of bytes.
#include "jni/frame/Call.h"

#include <limits>

namespace qox::java {
namespace {

// LumosaException takes its text apart at these.
constexpr const char* kSeparator = "%%%";

std::string Describe(const Common::Exception& e) {
  std::string text = e.GetCondExpr().c_str();
  for (const std::string& field : {std::to_string(static_cast<int32_t>(e.GetLineNum())), e.GetFileName(),
                                   e.GetFunction(), e.GetFullMessage(), std::to_string(e.GetErrorCode())}) {
    text += kSeparator;
    text += field;
  }
  return text;
}

// Not with ThrowNew: that takes UTF-8 only as far as U+FFFF.
void Throw(JNIEnv* env, const char* class_name, const std::string& text) {
  const jclass type = env->FindClass(class_name);
  const jmethodID create = type ? env->GetMethodID(type, "<init>", "(Ljava/lang/String;)V") : nullptr;
  if (!create) return;  // Java has thrown what is wrong
  const jobject exception = env->NewObject(type, create, NewString(env, UString(StringRef(text))));
  if (exception) env->Throw(static_cast<jthrowable>(exception));
}

}  // namespace

void ThrowToJava(JNIEnv* env) noexcept {
  constexpr const char* kLibraryError = "com/kavello/common/LumosaException";
  constexpr const char* kOtherError = "java/lang/Exception";
  try {
    try {
      throw;
    } catch (const Common::Exception& e) {
      Throw(env, kLibraryError, Describe(e));
    } catch (const Common::ReadFailure& e) {
      Throw(env, kLibraryError, Describe(e.GetError()));
    } catch (const std::exception& e) {
      Throw(env, kOtherError, e.what());
    } catch (...) {
      Throw(env, kOtherError, "An Unknown Exception Occurred");
    }
  } catch (...) {  // no memory for the text, or Java has thrown already
    if (!env->ExceptionCheck()) env->ThrowNew(env->FindClass("java/lang/OutOfMemoryError"), "");
  }
}

void Rethrow(const api::ErrorScope& scope, QOX_Exception error) {
  if (scope.error) std::rethrow_exception(scope.error);
  QOX_FAIL("%s", QOX_GetMessage(error));  // it comes from another thread
}

std::u16string ReadString(JNIEnv* env, jstring text) {
  if (!text) throw NothingToDo();
  std::u16string result(env->GetStringLength(text), 0);
  env->GetStringRegion(text, 0, static_cast<jsize>(result.size()), reinterpret_cast<jchar*>(result.data()));
  return result;
}

std::vector<uint8_t> ReadBytes(JNIEnv* env, jbyteArray array) {
  if (!array) throw NothingToDo();
  std::vector<uint8_t> result(env->GetArrayLength(array));
  env->GetByteArrayRegion(array, 0, static_cast<jsize>(result.size()), reinterpret_cast<jbyte*>(result.data()));
  return result;
}

jstring NewString(JNIEnv* env, const UString& text) {
  size_t length = text.GetLength();
  while (length && !text.GetBuffer()[length - 1]) --length;  // some programs write the zero behind C strings, too
  const jstring result = env->NewString(reinterpret_cast<const jchar*>(text.GetBuffer()), static_cast<jsize>(length));
  if (!result) throw NothingToDo();
  return result;
}

jbyteArray NewBytes(JNIEnv* env, const uint8_t* data, uint64_t size) {
  QOX_REQUIRE(size <= std::numeric_limits<jsize>::max(), "An array of Java has no room for %llu bytes",
              static_cast<unsigned long long>(size));
  const jbyteArray result = env->NewByteArray(static_cast<jsize>(size));
  if (!result) throw NothingToDo();
  env->SetByteArrayRegion(result, 0, static_cast<jsize>(size), reinterpret_cast<const jbyte*>(data));
  return result;
}

}  // namespace qox::java
