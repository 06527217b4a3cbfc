/*
 * Lets Java replace or read the text of a text run through its handle.
 */
#include "com_kavello_layout_TextRun.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(void, layout_TextRun_SetText, jlong run, jstring text) { Call<QOX_TextRunSetText>(env, run, text); }
NATIVE(jstring, layout_TextRun_GetText, jlong run) { return Call<QOX_TextRunGetText>(env, run); }
