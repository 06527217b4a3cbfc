/*
 * Gives Java read access to a PDF shading held as a jlong handle. The functions keep no state:
 * each passes its arguments to one library function, and Call or CallFor hands back the outcome as
 * a JNI type. Nothing here creates or frees a shading.
 */
#include "com_kavello_pdf_Shading.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// Takes an object instead of a shading handle, which is why it needs a library function of its own
// beside GetType.
NATIVE(jint, pdf_Shading_GetTypeStatic, jlong object) { return Call<QOX_ShadingGetTypeFromObj>(env, object); }
NATIVE(jint, pdf_Shading_GetType, jlong shading) { return Call<QOX_ShadingGetType>(env, shading); }
NATIVE(jlong, pdf_Shading_GetBaseColorSpace, jlong shading) { return Call<QOX_ShadingGetBaseColorSpace>(env, shading); }
NATIVE(jboolean, pdf_Shading_HasBBox, jlong shading) { return Call<QOX_ShadingHasBBox>(env, shading); }
// Does not ask HasBBox first; that is a separate call for Java to make. The background pair below
// works the same way.
NATIVE(jlong, pdf_Shading_GetBBox, jlong shading) { return Call<QOX_ShadingGetBBox>(env, shading); }
NATIVE(jboolean, pdf_Shading_HasBackground, jlong shading) { return Call<QOX_ShadingHasBackground>(env, shading); }
NATIVE(jlong, pdf_Shading_GetBackground, jlong shading) { return Call<QOX_ShadingGetBackground>(env, shading); }
NATIVE(jboolean, pdf_Shading_GetAntialias, jlong shading) { return Call<QOX_ShadingGetAntialias>(env, shading); }
NATIVE(jdouble, pdf_Shading_GetParamStart, jlong shading) { return Call<QOX_ShadingGetParamStart>(env, shading); }
NATIVE(jdouble, pdf_Shading_GetParamEnd, jlong shading) { return Call<QOX_ShadingGetParamEnd>(env, shading); }
NATIVE(jboolean, pdf_Shading_IsExtendStart, jlong shading) { return Call<QOX_ShadingIsExtendStart>(env, shading); }
NATIVE(jboolean, pdf_Shading_IsExtendEnd, jlong shading) { return Call<QOX_ShadingIsExtendEnd>(env, shading); }
// JNI adds the argument types to the name of an overloaded native method. Here __JD stands for the
// long handle and one double.
NATIVE(jlong, pdf_Shading_GetColor__JD, jlong shading, jdouble t) { return Call<QOX_ShadingGetColor>(env, shading, t); }
// CallFor is told the Java array type as its first template argument, while Call is given the
// library function alone.
NATIVE(jdoubleArray, pdf_Shading_GetCoords, jlong shading) {
  return CallFor<jdoubleArray, QOX_ShadingGetCoords>(env, shading);
}
NATIVE(jdoubleArray, pdf_Shading_GetCoordsRadial, jlong shading) {
  return CallFor<jdoubleArray, QOX_ShadingGetCoordsRadial>(env, shading);
}
NATIVE(jdoubleArray, pdf_Shading_GetDomain, jlong shading) {
  return CallFor<jdoubleArray, QOX_ShadingGetDomain>(env, shading);
}
NATIVE(jlong, pdf_Shading_GetMatrix, jlong shading) { return Call<QOX_ShadingGetMatrix>(env, shading); }
// The overload with two doubles, hence __JDD, uses a different library function from the one for a
// single t. A change to the Java signature needs a matching change to the suffix, or Java no
// longer finds the method.
NATIVE(jlong, pdf_Shading_GetColor__JDD, jlong shading, jdouble t1, jdouble t2) {
  return Call<QOX_ShadingGetColorForFunction>(env, shading, t1, t2);
}
