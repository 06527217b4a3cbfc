/*
 * Gets Java an iterator handle for a content node's handle.
 */
#include "com_kavello_layout_ContentNode.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, layout_ContentNode_GetContentNodeIterator, jlong node) {
  return Call<QOX_ContentNodeGetContentNodeIterator>(env, node);
}
