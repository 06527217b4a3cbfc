#include "jni/frame/Callback.h"

#include <atomic>

#include "base/core/Exception.h"
#include "jni/frame/Values.h"

namespace qox::java {
namespace {

std::atomic<JavaVM*> s_machine = nullptr;

// A thread that was made one of Java's
struct Attachment {
  ~Attachment() {
    if (is_made) s_machine.load()->DetachCurrentThread();
  }
  bool is_made = false;
};

}  // namespace

thread_local constinit Frame* Frame::s_current = nullptr;

JavaObject::JavaObject(JNIEnv* env, jobject object) {
  JavaVM* machine = nullptr;
  if (env->GetJavaVM(&machine) == JNI_OK) s_machine = machine;
  m_object = env->NewGlobalRef(object);
  if (object && !m_object) throw NothingToDo();
}

JavaObject::~JavaObject() {
  if (JNIEnv* env = m_object ? FindJava() : nullptr) env->DeleteGlobalRef(m_object);
}

jmethodID JavaObject::Find(JNIEnv* env, const char* name, const char* signature) const {
  const jclass type = env->GetObjectClass(m_object);
  const jmethodID method = env->GetMethodID(type, name, signature);
  env->DeleteLocalRef(type);
  if (!method) throw NothingToDo();  // Java has an exception that names it
  return method;
}

JNIEnv* FindJava() noexcept {
  JavaVM* machine = s_machine;
  void* env = nullptr;
  if (!machine || machine->GetEnv(&env, JNI_VERSION_1_6) == JNI_OK) return static_cast<JNIEnv*>(env);
  static thread_local Attachment attachment;
  JavaVMAttachArgs arguments = {JNI_VERSION_1_6, nullptr, nullptr};
  if (machine->AttachCurrentThreadAsDaemon(&env, &arguments) != JNI_OK) return nullptr;
  attachment.is_made = true;
  return static_cast<JNIEnv*>(env);
}

JNIEnv* EnterJava() {
  const Frame* frame = Frame::Current();
  if (frame && frame->thrown) std::rethrow_exception(frame->thrown);
  JNIEnv* env = FindJava();
  QOX_REQUIRE(env, "The Java virtual machine takes no more threads");
  return env;
}

void LeaveJava(JNIEnv* env) {
  const jthrowable thrown = env->ExceptionOccurred();
  if (!thrown) return;
  env->ExceptionClear();
  const std::exception_ptr error = std::make_exception_ptr(JavaException(env, thrown));
  env->DeleteLocalRef(thrown);
  if (Frame* frame = Frame::Current()) frame->thrown = error;
  std::rethrow_exception(error);
}

void KeepException(JNIEnv* env) noexcept {
  try {
    LeaveJava(env);
  } catch (...) {  // LeaveJava has kept it
  }
}

}  // namespace qox::java
