/*
 * Lets Java destroy an algorithm parameters object through its long handle.
 */
#include "com_kavello_crypto_AlgorithmParams.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(void, crypto_AlgorithmParams_Destroy, jlong parameters) { Call<QOX_AlgorithmParamsDestroy>(env, parameters); }
