// Java objects that sign documents: each document keeps those that it was given, with the others of the library.
#pragma once

#include "jni/frame/Call.h"
#include "sdf/doc/Document.h"

namespace qox::java {

jlong AddSignatureHandler(JNIEnv* env, SDF::Document& doc, jobject handler);  // its number
// Null for a handler that is unknown or not of Java
jobject GetSignatureHandler(JNIEnv* env, SDF::Document& doc, jlong number);
jobject RemoveSignatureHandler(JNIEnv* env, SDF::Document& doc, jlong number);

}  // namespace qox::java
