/*
 * Copies a library vector of inks into a Java array of Separation objects. NewSeparations takes
 * over the vector, looks up the Java class and its constructor, and then builds one object per
 * element while the vector is still alive.
 */
#include "jni/graphics/SeparationArray.h"

namespace qox::java {

jobjectArray NewSeparations(JNIEnv* env, QOX_Vector separations) {
  // Must stay the first statement: from here on the vector is destroyed on return and also when a
  // Check or a throw below leaves early.
  const std::unique_ptr<std::remove_pointer_t<QOX_Vector>, decltype(&QOX_VectorDestroy)> owner(separations,
                                                                                               &QOX_VectorDestroy);
  uint32_t size = 0;
  Check([&] { return QOX_VectorGetSize(separations, &size); });
  const jclass type = env->FindClass("com/kavello/pdf/Separation");
  // The signature means a String, a byte array and four bytes, and must match the Java constructor
  // exactly. Each lookup runs only if the one before succeeded, since JNI calls must not go on
  // with an exception pending; one test of result then covers all three steps.
  const jmethodID create = type ? env->GetMethodID(type, "<init>", "(Ljava/lang/String;[BBBBB)V") : nullptr;
  const jobjectArray result = create ? env->NewObjectArray(static_cast<jsize>(size), type, nullptr) : nullptr;
  if (!result) throw NothingToDo();
  for (uint32_t i = 0; i < size; ++i) {
    void* element = nullptr;
    Check([&] { return QOX_VectorGetAt(separations, i, &element); });
    const auto& ink = *static_cast<const QOX_Separation*>(element);
    const jstring name = NewString(env, api::Text(ink.separation_name));
    const jbyteArray data = NewArray(env, std::span<const uint8_t>(ink.data, ink.data_size));
    // Java bytes are signed, so an ink value of 255 arrives there as -1.
    const jobject separation =
        env->NewObject(type, create, name, data, static_cast<jbyte>(ink.c), static_cast<jbyte>(ink.m),
                       static_cast<jbyte>(ink.y), static_cast<jbyte>(ink.k));
    if (!separation) throw NothingToDo();
    env->SetObjectArrayElement(result, static_cast<jsize>(i), separation);
    // The array now keeps the object reachable. Without these deletes, three local references per
    // ink would pile up until the native call returns to Java.
    env->DeleteLocalRef(separation);
    env->DeleteLocalRef(data);
    env->DeleteLocalRef(name);
  }
  return result;
}

}  // namespace qox::java
