/*
 * Lets a Java object act as a signature handler of a document. AddSignatureHandler wraps the
 * object and hands it to the document's SignatureManager, which calls it through the virtual
 * methods; these go into Java between EnterJava and LeaveJava. Get and Remove find the wrapper by
 * its number and give Java its own object back.
 */
#include "jni/signing/JavaSignatureHandler.h"

#include "sdf/doc/Document.h"
#include "sdf/save/SignatureManager.h"

namespace qox::java {
namespace {

class JavaSignatureHandler final : public SDF::SignatureHandler {
public:
  // The methods are looked up once, through m_object, which must therefore stay declared before
  // the method IDs: members are initialised in the order of their declaration.
  JavaSignatureHandler(JNIEnv* env, jobject handler)
      : m_object(env, handler),
        m_get_name(m_object.Find(env, "getName", "()Ljava/lang/String;")),
        m_append_data(m_object.Find(env, "appendData", "([B)V")),
        m_reset(m_object.Find(env, "reset", "()Z")),
        m_create_signature(m_object.Find(env, "createSignature", "()[B")) {}

  // A fresh local reference stays valid for the caller even if this wrapper, and its own
  // reference, go away.
  jobject NewReference(JNIEnv* env) const { return env->NewLocalRef(m_object.Get()); }

  UString GetName() override {
    JNIEnv* env = EnterJava();
    const auto name = static_cast<jstring>(env->CallObjectMethod(m_object.Get(), m_get_name));
    LeaveJava(env);
    QOX_REQUIRE(name, "The method \"getName()\" returned an invalid result.");
    const std::u16string text = ReadString(env, name);
    env->DeleteLocalRef(name);
    return UString(UStringRef(text));
  }
  // Each call copies its piece into a new Java array and drops the reference at once, so that many
  // pieces do not pile up local references.
  void AppendData(const unsigned char* data, size_t size) override {
    JNIEnv* env = EnterJava();
    const jbyteArray bytes = NewArray(env, std::span(data, size));
    env->CallVoidMethod(m_object.Get(), m_append_data, bytes);
    env->DeleteLocalRef(bytes);
    LeaveJava(env);
  }
  bool Reset() override {
    JNIEnv* env = EnterJava();
    const bool is_done = env->CallBooleanMethod(m_object.Get(), m_reset);
    LeaveJava(env);
    return is_done;
  }
  std::vector<unsigned char> CreateSignature() override {
    JNIEnv* env = EnterJava();
    const auto signature = static_cast<jbyteArray>(env->CallObjectMethod(m_object.Get(), m_create_signature));
    LeaveJava(env);
    // Null is refused, but an empty array passes and gives an empty vector.
    QOX_REQUIRE(signature, "The method \"createSignature()\" returned an invalid result.");
    std::vector<unsigned char> bytes(env->GetArrayLength(signature));
    env->GetByteArrayRegion(signature, 0, static_cast<jsize>(bytes.size()), reinterpret_cast<jbyte*>(bytes.data()));
    env->DeleteLocalRef(signature);
    return bytes;
  }

private:
  JavaObject m_object;
  jmethodID m_get_name, m_append_data, m_reset, m_create_signature;
};

// The cast yields null both for a null handler and for one of another class, which has no Java
// object to return.
jobject ToJava(JNIEnv* env, const SDF::SignatureHandler* handler) {
  const auto* const known = dynamic_cast<const JavaSignatureHandler*>(handler);
  return known ? known->NewReference(env) : nullptr;
}

}  // namespace

jlong AddSignatureHandler(JNIEnv* env, SDF::Document& doc, jobject handler) {
  auto known = std::make_unique<JavaSignatureHandler>(env, handler);
  return static_cast<jlong>(doc.Part<SDF::SignatureManager>().AddSignatureHandler(std::move(known)));
}
jobject GetSignatureHandler(JNIEnv* env, SDF::Document& doc, jlong number) {
  return ToJava(env, doc.Part<SDF::SignatureManager>().GetSignatureHandler(number));
}
// The removed handler lives until the end of this statement, long enough for ToJava to take a
// reference to its object.
jobject RemoveSignatureHandler(JNIEnv* env, SDF::Document& doc, jlong number) {
  return ToJava(env, doc.Part<SDF::SignatureManager>().RemoveSignatureHandler(number).get());
}

}  // namespace qox::java
