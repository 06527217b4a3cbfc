// The inks of a page for Java.
#pragma once

#include "jni/frame/Call.h"

namespace qox::java {

// An array of the Java class Separation. The vector ends here.
jobjectArray NewSeparations(JNIEnv* env, QOX_Vector separations);

}  // namespace qox::java
