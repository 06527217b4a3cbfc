#include "com_kavello_pdf_ColorSpace.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_ColorSpace_CreateICCFromFile, jlong doc, jstring path) {
  return Call<QOX_ColorSpaceCreateICCFromFile>(env, doc, path);
}
NATIVE(jlong, pdf_ColorSpace_CreateICCFromFilter, jlong doc, jlong profile) {
  return Call<QOX_ColorSpaceCreateICCFromFilter>(env, doc, profile);
}
NATIVE(jlong, pdf_ColorSpace_CreateICCFromBuffer, jlong doc, jbyteArray profile) {
  return Call<QOX_ColorSpaceCreateICCFromBuffer>(env, doc, profile);
}
NATIVE(jlong, pdf_ColorSpace_ColorSpaceCreate, jlong object) { return Call<QOX_ColorSpaceCreate>(env, object); }
NATIVE(jint, pdf_ColorSpace_GetTypeStatic, jlong object) { return Call<QOX_ColorSpaceGetTypeFromObj>(env, object); }
NATIVE(jint, pdf_ColorSpace_GetComponentNum__IJ, jint type, jlong object) {
  return Call<QOX_ColorSpaceGetComponentNumFromObj>(env, type, object);
}
NATIVE(jint, pdf_ColorSpace_GetType, jlong space) { return Call<QOX_ColorSpaceGetType>(env, space); }
NATIVE(jint, pdf_ColorSpace_GetComponentNum__J, jlong space) { return Call<QOX_ColorSpaceGetComponentNum>(env, space); }
NATIVE(void, pdf_ColorSpace_InitColor, jlong space, jlong color) { Call<QOX_ColorSpaceInitColor>(env, space, color); }
NATIVE(void, pdf_ColorSpace_InitComponentRanges, jlong space, jdoubleArray low, jdoubleArray range) {
  return Enter(env, [&] {
    const Argument<QOX_ColorSpace, jlong> view(env, space);
    uint32_t count = 0;
    Check([&] { return QOX_ColorSpaceGetComponentNum(view.view, &count); });
    const auto size = static_cast<jsize>(count);
    QOX_REQUIRE(low && range && env->GetArrayLength(low) >= size && env->GetArrayLength(range) >= size,
                "The arrays have no room for %u components", count);
    std::vector<double> least(count), extent(count);
    Check([&] { return QOX_ColorSpaceInitComponentRanges(view.view, least.data(), extent.data(), size); });
    env->SetDoubleArrayRegion(low, 0, size, least.data());
    env->SetDoubleArrayRegion(range, 0, size, extent.data());
  });
}
NATIVE(jlong, pdf_ColorSpace_Convert2Gray, jlong space, jlong color) {
  return Call<QOX_ColorSpaceConvert2Gray>(env, space, color);
}
NATIVE(jlong, pdf_ColorSpace_Convert2RGB, jlong space, jlong color) {
  return Call<QOX_ColorSpaceConvert2RGB>(env, space, color);
}
NATIVE(jlong, pdf_ColorSpace_Convert2CMYK, jlong space, jlong color) {
  return Call<QOX_ColorSpaceConvert2CMYK>(env, space, color);
}
NATIVE(jlong, pdf_ColorSpace_GetAlternateColorSpace, jlong space) {
  return Call<QOX_ColorSpaceGetAlternateColorSpace>(env, space);
}
NATIVE(jlong, pdf_ColorSpace_GetBaseColorSpace, jlong space) {
  return Call<QOX_ColorSpaceGetBaseColorSpace>(env, space);
}
NATIVE(jbyteArray, pdf_ColorSpace_GetLookupTable, jlong space) {
  return Enter(env, [&] {
    const Argument<QOX_ColorSpace, jlong> view(env, space);
    const uint8_t* table = nullptr;
    int32_t highest = 0;
    uint32_t components = 0;
    Output<QOX_ColorSpace*> base;
    Check([&] { return QOX_ColorSpaceGetLookupTable(view.view, &table); });
    Check([&] { return QOX_ColorSpaceGetHighVal(view.view, &highest); });
    Check([&] { return QOX_ColorSpaceGetBaseColorSpace(view.view, base.Get()); });
    const Argument<QOX_ColorSpace, jlong> base_view(env, ToJava(env, base));
    Check([&] { return QOX_ColorSpaceGetComponentNum(base_view.view, &components); });
    return NewArray(env, std::span(table, (static_cast<size_t>(highest) + 1) * components));
  });
}
NATIVE(jlong, pdf_ColorSpace_GetBaseColor, jlong space, jint index) {
  return Call<QOX_ColorSpaceGetBaseColor>(env, space, index);
}
NATIVE(jlong, pdf_ColorSpace_GetTintFunction, jlong space) { return Call<QOX_ColorSpaceGetTintFunction>(env, space); }
NATIVE(jboolean, pdf_ColorSpace_IsAll, jlong space) { return Call<QOX_ColorSpaceIsAll>(env, space); }
NATIVE(jboolean, pdf_ColorSpace_IsNone, jlong space) { return Call<QOX_ColorSpaceIsNone>(env, space); }
NATIVE(jlong, pdf_ColorSpace_CreateDeviceGrayL) { return Call<QOX_ColorSpaceCreateDeviceGray>(env); }
NATIVE(jlong, pdf_ColorSpace_CreateDeviceRGBL) { return Call<QOX_ColorSpaceCreateDeviceRGB>(env); }
NATIVE(jlong, pdf_ColorSpace_CreateDeviceCMYKL) { return Call<QOX_ColorSpaceCreateDeviceCMYK>(env); }
NATIVE(jlong, pdf_ColorSpace_CreatePatternL) { return Call<QOX_ColorSpaceCreatePattern>(env); }
