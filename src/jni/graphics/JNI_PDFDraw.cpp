/*
 * Lets Java set up a drawer, draw pages with it to files or bitmaps, and hear of errors on the
 * way. Settings go through Call straight to the C function for the drawer's handle.
 * SetErrorReportProc ties a Java callback to the drawer as a Report, whose address returns to Java
 * and must come back for deletion, and Tell brings each message to that callback. GetBitmap gives
 * Java only an address and sizes; SetDataBuf or SetDataBufByte then copies the pixels into an
 * array.
 */
#include "com_kavello_pdf_PDFDraw.h"
#include "jni/frame/Call.h"
#include "jni/graphics/SeparationArray.h"

using namespace qox;
using namespace qox::java;

namespace {

// Whom the drawer tells what it can't draw
struct Report {
  // The method is looked up once, here, and its ID kept, so Tell can call it for each message
  // without another search.
  Report(JNIEnv* env, jobject given, jobject given_data)
      : callback(env, given),
        data(env, given_data),
        report_error(callback.Find(env, "reportError", "(Ljava/lang/String;Ljava/lang/Object;)V")) {}

  // The callback must stay declared before report_error: members are initialized in this order,
  // and the lookup of the method already uses the callback.
  JavaObject callback, data;
  jmethodID report_error;
};

// The C function calls this with the Report's address as data, so the Report has to live as long
// as the drawer may report.
void Tell(const char* message, void* data) {
  const Report& report = *static_cast<Report*>(data);
  // A JNIEnv belongs to one thread, so it is fetched for each message and not stored in the
  // Report.
  JNIEnv* env = EnterJava();
  const jstring text = NewString(env, UString(StringRef(message)));
  env->CallVoidMethod(report.callback.Get(), report.report_error, text, report.data.Get());
  // Local references otherwise last until the native method returns to Java, and a page with many
  // errors would pile them up. It comes before LeaveJava, so the text is released whatever the
  // callback did.
  env->DeleteLocalRef(text);
  LeaveJava(env);
}

}  // namespace

NATIVE(jlong, pdf_PDFDraw_PDFDrawCreate, jdouble dpi) { return Call<QOX_PDFDrawCreate>(env, dpi); }
// The drawer goes first, because it still knows the address of the report. A report of 0 is fine
// for a drawer without callback, as deleting null does nothing.
NATIVE(void, pdf_PDFDraw_Destroy, jlong draw, jlong report) {
  Call<QOX_PDFDrawDestroy>(env, draw);
  delete reinterpret_cast<Report*>(report);
}
NATIVE(void, pdf_PDFDraw_SetRasterizerType, jlong draw, jint type) {
  Call<QOX_PDFDrawSetRasterizerType>(env, draw, type);
}
NATIVE(void, pdf_PDFDraw_SetDPI, jlong draw, jdouble dpi) { Call<QOX_PDFDrawSetDPI>(env, draw, dpi); }
NATIVE(void, pdf_PDFDraw_SetImageSize, jlong draw, jint width, jint height, jboolean keep_aspect_ratio) {
  Call<QOX_PDFDrawSetImageSize>(env, draw, width, height, keep_aspect_ratio);
}
NATIVE(void, pdf_PDFDraw_SetPageBox, jlong draw, jint box) { Call<QOX_PDFDrawSetPageBox>(env, draw, box); }
NATIVE(void, pdf_PDFDraw_SetClipRect, jlong draw, jlong rect) { Call<QOX_PDFDrawSetClipRect>(env, draw, rect); }
NATIVE(void, pdf_PDFDraw_SetFlipYAxis, jlong draw, jboolean flip) { Call<QOX_PDFDrawSetFlipYAxis>(env, draw, flip); }
NATIVE(void, pdf_PDFDraw_SetRotate, jlong draw, jint rotation) { Call<QOX_PDFDrawSetRotate>(env, draw, rotation); }
NATIVE(void, pdf_PDFDraw_SetPageTransparent, jlong draw, jboolean transparent) {
  Call<QOX_PDFDrawSetPageTransparent>(env, draw, transparent);
}
// Java's bytes are signed, so a color value of 255 arrives as -1 with the same bits.
NATIVE(void, pdf_PDFDraw_SetDefaultPageColor, jlong draw, jbyte r, jbyte g, jbyte b) {
  Call<QOX_PDFDrawSetDefaultPageColor>(env, draw, r, g, b);
}
NATIVE(void, pdf_PDFDraw_SetDrawAnnotations, jlong draw, jboolean enable) {
  Call<QOX_PDFDrawSetDrawAnnotations>(env, draw, enable);
}
NATIVE(void, pdf_PDFDraw_SetHighlightFields, jlong draw, jboolean highlight) {
  Call<QOX_PDFDrawSetHighlightFields>(env, draw, highlight);
}
NATIVE(void, pdf_PDFDraw_SetPrintMode, jlong draw, jboolean is_printing) {
  Call<QOX_PDFDrawSetPrintMode>(env, draw, is_printing);
}
NATIVE(void, pdf_PDFDraw_SetOCGContext, jlong draw, jlong context) {
  Call<QOX_PDFDrawSetOCGContext>(env, draw, context);
}
NATIVE(void, pdf_PDFDraw_SetOverprint, jlong draw, jint mode) { Call<QOX_PDFDrawSetOverprint>(env, draw, mode); }
NATIVE(void, pdf_PDFDraw_SetAntiAliasing, jlong draw, jboolean enable) {
  Call<QOX_PDFDrawSetAntiAliasing>(env, draw, enable);
}
NATIVE(void, pdf_PDFDraw_SetPathHinting, jlong draw, jboolean enable) {
  Call<QOX_PDFDrawSetPathHinting>(env, draw, enable);
}
NATIVE(void, pdf_PDFDraw_SetThinLineAdjustment, jlong draw, jboolean pixel_grid_fit, jboolean stroke_adjust) {
  Call<QOX_PDFDrawSetThinLineAdjustment>(env, draw, pixel_grid_fit, stroke_adjust);
}
NATIVE(void, pdf_PDFDraw_SetGamma, jlong draw, jdouble exponent) { Call<QOX_PDFDrawSetGamma>(env, draw, exponent); }
NATIVE(void, pdf_PDFDraw_SetImageSmoothing, jlong draw, jboolean smoothing, jboolean high_quality) {
  Call<QOX_PDFDrawSetImageSmoothing>(env, draw, smoothing, high_quality);
}
NATIVE(void, pdf_PDFDraw_SetCaching, jlong draw, jboolean enable) { Call<QOX_PDFDrawSetCaching>(env, draw, enable); }
NATIVE(void, pdf_PDFDraw_SetColorPostProcessMode, jlong draw, jint mode) {
  Call<QOX_PDFDrawSetColorPostProcessMode>(env, draw, mode);
}
NATIVE(jlong, pdf_PDFDraw_SetErrorReportProc, jlong draw, jobject callback, jobject data) {
  return Enter(env, [&] {
    // The unique_ptr owns the report until the drawer has accepted it, so an exception from Check
    // frees it. After the release Java owns it and has to pass it to Destroy or DestroyProcData,
    // once and to one of them only.
    auto report = std::make_unique<Report>(env, callback, data);
    Check([&] { return QOX_PDFDrawSetErrorReportProc(reinterpret_cast<QOX_PDFDraw>(draw), &Tell, report.get()); });
    return reinterpret_cast<jlong>(report.release());
  });
}
NATIVE(void, pdf_PDFDraw_Export, jlong draw, jlong page, jstring path, jstring format, jlong hints) {
  Call<QOX_PDFDrawExport>(env, draw, page, path, format, hints);
}
NATIVE(jlongArray, pdf_PDFDraw_GetBitmap, jlong draw, jlong page) {
  return Enter(env, [&] {
    uint32_t width = 0, height = 0, stride = 0;
    double dpi = 0;
    const uint8_t* pixels = nullptr;
    Check([&] {
      return QOX_PDFDrawGetBitmap(reinterpret_cast<QOX_PDFDraw>(draw), reinterpret_cast<QOX_Page>(page), &width,
                                  &height, &stride, &dpi, QOX_PDFDrawBGRA, false, &pixels);
    });
    // The pixels are not copied, so the address holds only as long as the drawer keeps its buffer.
    // At four bytes a pixel, 100 by 50 with a stride of 400 fills 20000 bytes.
    const jlong result[] = {reinterpret_cast<jlong>(pixels), width, height, stride};
    return NewArray(env, result);
  });
}
NATIVE(jobjectArray, pdf_PDFDraw_GetSeparationBitmaps, jlong draw, jlong page) {
  return Enter(env, [&] {
    QOX_Vector inks = nullptr;
    Check([&] {
      return QOX_PDFDrawGetSeparationBitmaps(reinterpret_cast<QOX_PDFDraw>(draw), reinterpret_cast<QOX_Page>(page),
                                             &inks);
    });
    return NewSeparations(env, inks);
  });
}
// Frees a report without its drawer, which must no longer use it, for example once another
// callback has been set.
NATIVE(void, pdf_PDFDraw_DestroyProcData, jlong report) { delete reinterpret_cast<Report*>(report); }
NATIVE(void, pdf_PDFDraw_DrawInRect, jlong, jlong, jlong, jlong) {
  Enter(env, [&] { QOX_FAIL("Pages are drawn into device contexts on Windows only"); });
}
// The length of the array alone decides how much is copied, so it must not exceed the bitmap: 5000
// ints for 20000 bytes. On a little-endian machine the BGRA bytes 20 40 FF 80 become the int
// 0x80FF4020, Java's usual ARGB order. A null array is left alone.
NATIVE(void, pdf_PDFDraw_SetDataBuf, jlong, jlong bitmap, jintArray pixels) {
  if (pixels) env->SetIntArrayRegion(pixels, 0, env->GetArrayLength(pixels), reinterpret_cast<const jint*>(bitmap));
}
// Copies the same memory byte by byte, in BGRA order, so that bitmap needs an array of 20000 here.
NATIVE(void, pdf_PDFDraw_SetDataBufByte, jlong, jlong bitmap, jbyteArray pixels) {
  if (pixels) env->SetByteArrayRegion(pixels, 0, env->GetArrayLength(pixels), reinterpret_cast<const jbyte*>(bitmap));
}
