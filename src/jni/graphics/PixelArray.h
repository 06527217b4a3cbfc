// The pixels of images for Java.
#pragma once

#include "jni/frame/Call.h"

namespace qox::java {

// Each pixel as 0xAARRGGBB, row by row from the top, then the width and the height.
jintArray NewPixels(JNIEnv* env, QOX_Image image);

}  // namespace qox::java
