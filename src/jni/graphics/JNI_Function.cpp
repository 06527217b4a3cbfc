/*
 * Makes functions from SDF objects, tells their type and cardinalities and evaluates them for
 * Java. All but Eval forward a single handle to one C function; Eval first asks for both
 * cardinalities to size its arrays.
 */
#include "com_kavello_pdf_Function.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_Function_FunctionCreateFromObj, jlong object) { return Call<QOX_FunctionCreate>(env, object); }
NATIVE(void, pdf_Function_Destroy, jlong function) { Call<QOX_FunctionDestroy>(env, function); }
NATIVE(jint, pdf_Function_GetType, jlong function) { return Call<QOX_FunctionGetType>(env, function); }
NATIVE(jint, pdf_Function_GetInputCardinality, jlong function) {
  return Call<QOX_FunctionGetInputCardinality>(env, function);
}
NATIVE(jint, pdf_Function_GetOutputCardinality, jlong function) {
  return Call<QOX_FunctionGetOutputCardinality>(env, function);
}
NATIVE(jdoubleArray, pdf_Function_Eval, jlong function, jdoubleArray inputs) {
  return Enter(env, [&] {
    const auto handle = reinterpret_cast<QOX_Function>(function);
    const Elements<jdoubleArray> given(env, inputs);
    uint32_t input_count = 0, output_count = 0;
    Check([&] { return QOX_FunctionGetInputCardinality(handle, &input_count); });
    Check([&] { return QOX_FunctionGetOutputCardinality(handle, &output_count); });
    // The C call gets bare pointers without lengths, so the input has to be measured here. A
    // function of 2 inputs and 3 outputs needs at least 2 numbers, leaves further ones unread and
    // fills an array of 3.
    QOX_REQUIRE(static_cast<uint32_t>(given.size) >= input_count, "The function takes %u numbers, not %d", input_count,
                given.size);
    std::vector<double> outputs(output_count);
    Check([&] { return QOX_FunctionEval(handle, given.data.get(), outputs.data()); });
    return NewArray(env, outputs);
  });
}
NATIVE(jlong, pdf_Function_GetSDFObj, jlong function) { return Call<QOX_FunctionGetSDFObj>(env, function); }
