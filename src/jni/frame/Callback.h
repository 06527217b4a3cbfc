// Calls from the library back into Java, on whatever thread they happen.
//
//   JavaObject stream(env, given);                             when it is handed over, on a thread of Java
//   const jmethodID tell = stream.Find(env, "Tell", "()J");
//   JNIEnv* env = EnterJava(); ...; LeaveJava(env);            around each call
//
// What the Java method throws ends the operation that called it, and reaches the caller of that as it was.
#pragma once

#include <jni.h>

#include <exception>
#include <memory>
#include <utility>

namespace qox::java {

// A Java object that lives as long as this one.
class JavaObject {
public:
  JavaObject() = default;
  JavaObject(JNIEnv* env, jobject object);
  JavaObject(JavaObject&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
  JavaObject& operator=(JavaObject&& other) noexcept {
    std::swap(m_object, other.m_object);
    return *this;
  }
  ~JavaObject();

  jobject Get() const noexcept { return m_object; }
  // A method of its class; a missing one is an error. Threads of the library don't find classes, so look in time.
  jmethodID Find(JNIEnv* env, const char* name, const char* signature) const;

private:
  jobject m_object = nullptr;
};

// What a Java method has thrown, on its way to the Java method that waits for the library.
class JavaException : public std::exception {
public:
  JavaException(JNIEnv* env, jthrowable thrown) : m_thrown(std::make_shared<JavaObject>(env, thrown)) {}
  const char* what() const noexcept override { return "A Java method has thrown an exception"; }
  void Throw(JNIEnv* env) const { env->Throw(static_cast<jthrowable>(m_thrown->Get())); }

private:
  std::shared_ptr<JavaObject> m_thrown;
};

// A native method that is running on this thread. The library may swallow an exception on its way: it is kept here,
// too, and ends all further calls.
class Frame {
public:
  Frame() noexcept : m_outer(std::exchange(s_current, this)) {}
  ~Frame() { s_current = m_outer; }
  Frame(const Frame&) = delete;

  static Frame* Current() noexcept { return s_current; }

  std::exception_ptr thrown;

private:
  static thread_local constinit Frame* s_current;
  Frame* m_outer;
};

// The environment of this thread, which becomes one of Java's if it was none: as a daemon, until it ends. Fails when an
// earlier call of the same operation has thrown.
JNIEnv* EnterJava();
// The same for calls that must not fail; null when Java is gone.
JNIEnv* FindJava() noexcept;
// Throws what the Java method has thrown.
void LeaveJava(JNIEnv* env);
// Keeps it for the end of the native method that is running.
void KeepException(JNIEnv* env) noexcept;

}  // namespace qox::java
