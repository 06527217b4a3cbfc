/*
 * Renders pages into Java's arrays, as bytes, as ints or as separations, with settings kept in a
 * native rasterizer. The three Rasterize functions for pixels meet in one template, which copies
 * the array, checks its size, draws into the copy and writes it back. A cancel flag is made apart
 * from the rasterizer, handed to the drawing call and set through SetCancel, and Destroy frees
 * both. Colors and gradient maps for post-processing go directly into the rasterizer's options
 * through PostProcessOf.
 */
#include "com_kavello_pdf_PDFRasterizer.h"
#include "jni/frame/Call.h"
#include "jni/graphics/SeparationArray.h"
#include "jni/streams/Input.h"
#include "render/draw/GradientMap.h"
#include "render/draw/PDFRasterizer.h"

using namespace qox;
using namespace qox::java;

namespace {

constexpr jint kBytesOfPixel = 4;
// All 32 bits set, which is opaque white in whatever order the channels lie.
constexpr jint kWhite = -1;

// A reference into the rasterizer's own options: changes through it stay, and it is valid only
// while the rasterizer lives.
PDF::ColorPostProcess& PostProcessOf(jlong rasterizer) {
  return reinterpret_cast<PDF::PDFRasterizer*>(rasterizer)->GetOptions().post_process;
}

// JNI has a separate function for each element type, so these two overloads let the template write
// back either kind of array.
void SetRegion(JNIEnv* env, jbyteArray array, const Elements<jbyteArray>& from) {
  env->SetByteArrayRegion(array, 0, from.size, from.data.get());
}
void SetRegion(JNIEnv* env, jintArray array, const Elements<jintArray>& from) {
  env->SetIntArrayRegion(array, 0, from.size, from.data.get());
}

// Into a copy of the array, as the virtual machine needs its own to move others meanwhile.
template <class Array>
void Rasterize(JNIEnv* env, jlong rasterizer, jlong page, Array buffer, jint width, jint height, jint stride,
               jint components, jboolean demultiply, jlong device, jlong clip, jlong cancel_flag) {
  Enter(env, [&] {
    const Elements<Array> pixels(env, buffer);
    // An int array always starts white, whatever Java left in it. A byte array goes in with its
    // contents, so its background is up to the caller.
    if constexpr (std::is_same_v<Array, jintArray>) std::fill_n(pixels.data.get(), pixels.size, kWhite);
    // A stride may be negative, or 0 as from RasterizeToIntBuffer, so the row is the larger of its
    // absolute value and the pixels' own bytes: 100 pixels of 4 components need 400 with stride 0.
    // The 64-bit numbers keep both from overflowing.
    const int64_t row = std::max<int64_t>(std::abs(int64_t{stride}), int64_t{width} * components);
    const int64_t room = int64_t{pixels.size} * int64_t{sizeof(typename Elements<Array>::Type)};
    // Rows count as rounded up to four bytes: 33 pixels of 3 components take 99, counted as 100.
    // Ten such rows need 1000 bytes, as 999 / 10 gives only 99 and fails. The check on height
    // comes first, so the division never meets zero.
    QOX_REQUIRE(width > 0 && height > 0 && (row + 3) / 4 * 4 <= room / height, "The array has no room for the picture");
    Check([&] {
      return QOX_PDFRasterizerRasterizeToMemory(
          reinterpret_cast<QOX_PDFRasterizer>(rasterizer), reinterpret_cast<QOX_Page>(page), pixels.data.get(), width,
          height, stride, components, demultiply, reinterpret_cast<const QOX_Matrix2D*>(device),
          reinterpret_cast<const QOX_Rect*>(clip), nullptr, reinterpret_cast<const bool*>(cancel_flag));
    });
    // Reached only when drawing succeeded, so after an error Java's array keeps its old contents.
    SetRegion(env, buffer, pixels);
  });
}

}  // namespace

NATIVE(jlong, pdf_PDFRasterizer_PDFRasterizerCreate) { return Call<QOX_PDFRasterizerCreate>(env, jint{0}); }
// The rasterizer goes before the flag it may have been given. A flag of 0 is allowed, and no
// thread may call SetCancel with it any more.
NATIVE(void, pdf_PDFRasterizer_Destroy, jlong rasterizer, jlong cancel_flag) {
  Call<QOX_PDFRasterizerDestroy>(env, rasterizer);
  delete reinterpret_cast<std::atomic<bool>*>(cancel_flag);
}
NATIVE(void, pdf_PDFRasterizer_SetDrawAnnotations, jlong rasterizer, jboolean enable) {
  Call<QOX_PDFRasterizerSetDrawAnnotations>(env, rasterizer, enable);
}
NATIVE(void, pdf_PDFRasterizer_SetHighlightFields, jlong rasterizer, jboolean highlight) {
  Call<QOX_PDFRasterizerSetHighlightFields>(env, rasterizer, highlight);
}
NATIVE(void, pdf_PDFRasterizer_SetPrintMode, jlong rasterizer, jboolean is_printing) {
  Call<QOX_PDFRasterizerSetPrintMode>(env, rasterizer, is_printing);
}
NATIVE(void, pdf_PDFRasterizer_SetOCGContext, jlong rasterizer, jlong context) {
  Call<QOX_PDFRasterizerSetOCGContext>(env, rasterizer, context);
}
NATIVE(void, pdf_PDFRasterizer_SetOverprint, jlong rasterizer, jint mode) {
  Call<QOX_PDFRasterizerSetOverprint>(env, rasterizer, mode);
}
NATIVE(void, pdf_PDFRasterizer_SetAntiAliasing, jlong rasterizer, jboolean enable) {
  Call<QOX_PDFRasterizerSetAntiAliasing>(env, rasterizer, enable);
}
NATIVE(void, pdf_PDFRasterizer_SetPathHinting, jlong rasterizer, jboolean enable) {
  Call<QOX_PDFRasterizerSetPathHinting>(env, rasterizer, enable);
}
NATIVE(void, pdf_PDFRasterizer_SetThinLineAdjustment, jlong rasterizer, jboolean pixel_grid_fit,
       jboolean stroke_adjust) {
  Call<QOX_PDFRasterizerSetThinLineAdjustment>(env, rasterizer, pixel_grid_fit, stroke_adjust);
}
NATIVE(void, pdf_PDFRasterizer_SetGamma, jlong rasterizer, jdouble exponent) {
  Call<QOX_PDFRasterizerSetGamma>(env, rasterizer, exponent);
}
NATIVE(void, pdf_PDFRasterizer_SetImageSmoothing, jlong rasterizer, jboolean smoothing, jboolean high_quality) {
  Call<QOX_PDFRasterizerSetImageSmoothing>(env, rasterizer, smoothing, high_quality);
}
NATIVE(void, pdf_PDFRasterizer_SetCaching, jlong rasterizer, jboolean enable) {
  Call<QOX_PDFRasterizerSetCaching>(env, rasterizer, enable);
}
NATIVE(void, pdf_PDFRasterizer_SetColorPostProcessMode, jlong rasterizer, jint mode) {
  Call<QOX_PDFRasterizerSetColorPostProcessMode>(env, rasterizer, mode);
}
NATIVE(jint, pdf_PDFRasterizer_GetColorPostProcessMode, jlong rasterizer) {
  return Call<QOX_PDFRasterizerGetColorPostProcessMode>(env, rasterizer);
}
NATIVE(void, pdf_PDFRasterizer_SetColorPostProcessColors, jlong rasterizer, jint white, jint black) {
  // The casts keep the bits of Java's signed ints, so -1 becomes 0xFFFFFFFF.
  Enter(env, [&] { PostProcessOf(rasterizer).SetColors(static_cast<uint32_t>(white), static_cast<uint32_t>(black)); });
}
NATIVE(void, pdf_PDFRasterizer_SetColorPostProcessMapFile, jlong rasterizer, jlong picture) {
  Enter(env, [&] {
    std::unique_ptr<Filters::Filter> input(reinterpret_cast<Filters::Filter*>(NewInput(picture)));
    PDF::ColorPostProcess& process = PostProcessOf(rasterizer);
    // Colors first, mode last: if the map can't be read, the exception leaves the old mode in
    // place, and the gradient mode is never set without its colors.
    process.colors = PDF::ReadGradientMap(std::move(input));
    process.mode = PDF::ColorPostProcess::e_gradient_map;
  });
}
NATIVE(jobjectArray, pdf_PDFRasterizer_RasterizeSeparations, jlong rasterizer, jlong page, jint width, jint height,
       jlong device, jlong clip) {
  return Enter(env, [&] {
    QOX_Vector inks = nullptr;
    Check([&] {
      return QOX_PDFRasterizerRasterizeSeparations(
          reinterpret_cast<QOX_PDFRasterizer>(rasterizer), reinterpret_cast<QOX_Page>(page), width, height,
          reinterpret_cast<const QOX_Matrix2D*>(device), reinterpret_cast<const QOX_Rect*>(clip), nullptr, &inks);
    });
    return NewSeparations(env, inks);
  });
}
// The flag starts as false and belongs to Java, which gives it back through Destroy.
NATIVE(jlong, pdf_PDFRasterizer_PDFRasterizerCreateCancelFlag) {
  return reinterpret_cast<jlong>(new std::atomic<bool>(false));
}
// Atomic because another thread sets it while Rasterize is busy. Drawing does not reset it, so a
// flag used again needs a call with false first.
NATIVE(void, pdf_PDFRasterizer_SetCancel, jlong cancel_flag, jboolean cancel) {
  *reinterpret_cast<std::atomic<bool>*>(cancel_flag) = cancel;
}
NATIVE(void, pdf_PDFRasterizer_Rasterize, jlong rasterizer, jlong page, jbyteArray buffer, jint width, jint height,
       jint stride, jint components, jboolean demultiply, jlong device, jlong clip) {
  // The 0 becomes a null flag, so this drawing can't be cancelled.
  Rasterize(env, rasterizer, page, buffer, width, height, stride, components, demultiply, device, clip, 0);
}
NATIVE(void, pdf_PDFRasterizer_RasterizeWithCancel, jlong rasterizer, jlong page, jbyteArray buffer, jint width,
       jint height, jint stride, jint components, jboolean demultiply, jlong device, jlong clip, jlong cancel_flag) {
  Rasterize(env, rasterizer, page, buffer, width, height, stride, components, demultiply, device, clip, cancel_flag);
}
NATIVE(void, pdf_PDFRasterizer_RasterizeToIntBuffer, jlong rasterizer, jlong page, jintArray buffer, jint width,
       jint height, jboolean demultiply, jlong device, jlong clip, jlong, jlong cancel_flag) {
  // One int is one pixel of four bytes and stride 0 means rows without gaps, so 100 by 50 pixels
  // need an array of 5000 ints.
  Rasterize(env, rasterizer, page, buffer, width, height, 0, kBytesOfPixel, demultiply, device, clip, cancel_flag);
}
