// Exceptions on their way to Java.
#include "jni/frame/Call.h"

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
    } catch (const JavaException& e) {
      e.Throw(env);
    } catch (const std::exception& e) {
      Throw(env, kOtherError, e.what());
    } catch (...) {
      Throw(env, kOtherError, "An Unknown Exception Occurred");
    }
  } catch (...) {  // no memory for the text, or Java has thrown already
    if (!env->ExceptionCheck()) env->ThrowNew(env->FindClass("java/lang/OutOfMemoryError"), "");
  }
}

void ThrowLate::Throw() const noexcept {
  env->ExceptionClear();  // what the library made of it
  try {
    std::rethrow_exception(frame.thrown);
  } catch (const JavaException& e) {
    e.Throw(env);
  }
}

void Rethrow(const api::ErrorScope& scope, QOX_Exception error) {
  if (scope.error) std::rethrow_exception(scope.error);
  QOX_FAIL("%s", QOX_GetMessage(error));  // it comes from another thread
}

}  // namespace qox::java
