/*
 * Creates, runs and destroys black box contexts, which take instructions as a string and answer
 * with a string.
 */
#include "com_kavello_pdf_BlackBoxContext.h"
#include "com_kavello_pdf_Convert.h"
#include "convert/context/run/CommandContext.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

NATIVE(jlong, pdf_Convert_CreateBlackBoxContext, jstring path) {
  return Call<QOX_ConvertCreateBlackBoxContext>(env, path);
}
NATIVE(jlong, pdf_Convert_CreateBlackBoxContextConvert, jstring from, jstring to) {
  return Enter(env, [&] {
    const std::u16string source = ReadString(env, from), result = ReadString(env, to);
    // Built directly, not through the C API, with an empty JSONValue as its third argument.
    // release() gives up the reference without dropping it, so the Java handle owns it until
    // Destroy.
    return reinterpret_cast<jlong>(
        MakeRef<PDF::CommandContext>(UString(UStringRef(source)), UString(UStringRef(result)), JSONValue()).release());
  });
}
NATIVE(void, pdf_BlackBoxContext_Destroy, jlong context) {
  // The C function wants the address of the handle. That is the address of this call's own copy,
  // so Java's stored value stays as it was.
  Call<QOX_BlackBoxContextDestroy>(env, reinterpret_cast<jlong>(&context));
}
NATIVE(jstring, pdf_BlackBoxContext_DoOperation, jlong context, jstring instructions) {
  return Call<QOX_BlackBoxContextDoOperation>(env, context, instructions);
}
NATIVE(jlong, pdf_BlackBoxContext_GetDoc, jlong context) { return Call<QOX_BlackBoxContextGetDoc>(env, context); }
