/*
 * Lets Java read and change one element of page content: its path, image, text or marked content,
 * with the graphics state and matrix that belong to it. Plain values pass through Call to one C
 * function each. Path types, path points and text data need two, one for the pointer and one for
 * the count, which GetArray joins into a Java array. No method here makes or destroys an element,
 * so the handle has to come from elsewhere, such as a reader or a builder, and be live during the
 * call.
 */
#include "com_kavello_pdf_Element.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

// What one C function gives, as long as another one tells
template <auto GetData, auto GetCount>
auto GetArray(JNIEnv* env, jlong handle) {
  // The two C functions are template arguments, so one body serves bytes and doubles alike. The
  // callers run it inside Enter, as the Check calls below have no Enter of their own.
  const auto element = reinterpret_cast<QOX_Element>(handle);
  // Not run, but used for its type alone. Matching GetData against the pointer parameter makes the
  // compiler work out Data: a function that writes through a const double** gives const double*,
  // so data below needs no type written by hand.
  auto get = []<class Data>(QOX_Exception (*)(QOX_Element, Data*)) { return Data(); };
  // Null together with a count of 0 still makes a valid, empty span if the C functions have
  // nothing to give.
  decltype(get(GetData)) data = nullptr;
  int32_t count = 0;
  // The count and the pointer have to describe the same state of the element, so nothing may
  // change it between these two calls.
  Check([&] { return GetCount(element, &count); });
  Check([&] { return GetData(element, &data); });
  // The count is in items and not in bytes: with doubles, a count of 6 covers 48 bytes. A GetCount
  // that counts in another unit would make the span too short or let it run past the data.
  return NewArray(env, std::span(data, static_cast<size_t>(count)));
}

NATIVE(jint, pdf_Element_GetType, jlong element) { return Call<QOX_ElementGetType>(env, element); }
NATIVE(jlong, pdf_Element_GetGState, jlong element) { return Call<QOX_ElementGetGState>(env, element); }
NATIVE(jlong, pdf_Element_GetCTM, jlong element) { return Call<QOX_ElementGetCTM>(env, element); }
// Written out because the C function gives two answers, a rectangle and whether there is one. Java
// gets 0 for an element without a box and has to test for that before it uses the handle.
NATIVE(jlong, pdf_Element_GetBBox, jlong element) {
  return Enter(env, [&] {
    Output<QOX_Rect*> rect;
    // Starts as false, so the rectangle goes to Java only if the C function says that it was
    // filled.
    bool has_any = false;
    Check([&] { return QOX_ElementGetBBox(reinterpret_cast<QOX_Element>(element), rect.Get(), &has_any); });
    return has_any ? ToJava(env, rect) : 0;
  });
}
NATIVE(jboolean, pdf_Element_IsOCVisible, jlong element) { return Call<QOX_ElementIsOCVisible>(env, element); }
NATIVE(jint, pdf_Element_GetStructMCID, jlong element) { return Call<QOX_ElementGetStructMCID>(env, element); }
NATIVE(jlong, pdf_Element_GetParentStructElement, jlong element) {
  return Call<QOX_ElementGetParentStructElement>(env, element);
}
NATIVE(jbyteArray, pdf_Element_GetPathTypes, jlong element) {
  return Enter(env, [&] { return GetArray<QOX_ElementGetPathTypes, QOX_ElementGetPathTypesCount>(env, element); });
}
NATIVE(jdoubleArray, pdf_Element_GetPathPoints, jlong element) {
  return Enter(env, [&] { return GetArray<QOX_ElementGetPathPoints, QOX_ElementGetPathPointCount>(env, element); });
}
// Needs no second function for the count, unlike GetPathTypes, since a Java array carries its own
// length.
NATIVE(void, pdf_Element_SetPathTypes, jlong element, jbyteArray types) {
  Call<QOX_ElementSetPathTypes>(env, element, types);
}
NATIVE(void, pdf_Element_SetPathPoints, jlong element, jdoubleArray points) {
  Call<QOX_ElementSetPathPoints>(env, element, points);
}
NATIVE(jboolean, pdf_Element_IsClippingPath, jlong element) { return Call<QOX_ElementIsClippingPath>(env, element); }
NATIVE(jboolean, pdf_Element_IsStroked, jlong element) { return Call<QOX_ElementIsStroked>(env, element); }
NATIVE(jboolean, pdf_Element_IsFilled, jlong element) { return Call<QOX_ElementIsFilled>(env, element); }
// Tells the nonzero winding rule from the even-odd rule. For two nested squares drawn in the same
// direction, the inner area has a winding number of 2: the first rule fills it, the second leaves
// a hole.
NATIVE(jboolean, pdf_Element_IsWindingFill, jlong element) { return Call<QOX_ElementIsWindingFill>(env, element); }
// The rule for clipping is held apart from the one for filling, as PDF lets a path use a different
// rule for each.
NATIVE(jboolean, pdf_Element_IsClipWindingFill, jlong element) {
  return Call<QOX_ElementIsClipWindingFill>(env, element);
}
// Clip, stroke and fill are separate switches, since one PDF path can serve for all three. Setting
// one here makes no call for the others.
NATIVE(void, pdf_Element_SetPathClip, jlong element, jboolean clip) {
  Call<QOX_ElementSetPathClip>(env, element, clip);
}
NATIVE(void, pdf_Element_SetPathStroke, jlong element, jboolean stroke) {
  Call<QOX_ElementSetPathStroke>(env, element, stroke);
}
NATIVE(void, pdf_Element_SetPathFill, jlong element, jboolean fill) {
  Call<QOX_ElementSetPathFill>(env, element, fill);
}
NATIVE(void, pdf_Element_SetWindingFill, jlong element, jboolean winding) {
  Call<QOX_ElementSetWindingFill>(env, element, winding);
}
NATIVE(void, pdf_Element_SetClipWindingFill, jlong element, jboolean winding) {
  Call<QOX_ElementSetClipWindingFill>(env, element, winding);
}
NATIVE(jlong, pdf_Element_GetXObject, jlong element) { return Call<QOX_ElementGetXObject>(env, element); }
NATIVE(jlong, pdf_Element_GetShading, jlong element) { return Call<QOX_ElementGetShading>(env, element); }
// Comes as a jlong with its size from GetImageDataSize, and not as a Java array like the text
// data.
NATIVE(jlong, pdf_Element_GetImageData, jlong element) { return Call<QOX_ElementGetImageData>(env, element); }
NATIVE(jint, pdf_Element_GetImageDataSize, jlong element) { return Call<QOX_ElementGetImageDataSize>(env, element); }
NATIVE(jlong, pdf_Element_GetImageColorSpace, jlong element) {
  return Call<QOX_ElementGetImageColorSpace>(env, element);
}
NATIVE(jint, pdf_Element_GetImageWidth, jlong element) { return Call<QOX_ElementGetImageWidth>(env, element); }
NATIVE(jint, pdf_Element_GetImageHeight, jlong element) { return Call<QOX_ElementGetImageHeight>(env, element); }
NATIVE(jlong, pdf_Element_GetDecodeArray, jlong element) { return Call<QOX_ElementGetDecodeArray>(env, element); }
NATIVE(jint, pdf_Element_GetBitsPerComponent, jlong element) {
  return Call<QOX_ElementGetBitsPerComponent>(env, element);
}
NATIVE(jint, pdf_Element_GetComponentNum, jlong element) { return Call<QOX_ElementGetComponentNum>(env, element); }
// In PDF an image mask is a stencil with 1 bit per sample and no color space, so the color getters
// have little to say about one.
NATIVE(jboolean, pdf_Element_IsImageMask, jlong element) { return Call<QOX_ElementIsImageMask>(env, element); }
NATIVE(jboolean, pdf_Element_IsImageInterpolate, jlong element) {
  return Call<QOX_ElementIsImageInterpolate>(env, element);
}
NATIVE(jlong, pdf_Element_GetMask, jlong element) { return Call<QOX_ElementGetMask>(env, element); }
NATIVE(jint, pdf_Element_GetImageRenderingIntent, jlong element) {
  return Call<QOX_ElementGetImageRenderingIntent>(env, element);
}
NATIVE(jstring, pdf_Element_GetTextString, jlong element) { return Call<QOX_ElementGetTextString>(env, element); }
// Gives the bytes of the text, where GetTextString gives a Java string.
NATIVE(jbyteArray, pdf_Element_GetTextData, jlong element) {
  return Enter(env, [&] { return GetArray<QOX_ElementGetTextData, QOX_ElementGetTextDataSize>(env, element); });
}
NATIVE(jlong, pdf_Element_GetTextMatrix, jlong element) { return Call<QOX_ElementGetTextMatrix>(env, element); }
NATIVE(jboolean, pdf_Element_HasTextMatrix, jlong element) { return Call<QOX_ElementHasTextMatrix>(env, element); }
NATIVE(jdouble, pdf_Element_GetTextLength, jlong element) { return Call<QOX_ElementGetTextLength>(env, element); }
NATIVE(jdouble, pdf_Element_GetPosAdjustment, jlong element) { return Call<QOX_ElementGetPosAdjustment>(env, element); }
NATIVE(jlong, pdf_Element_GetCharIterator, jlong element) { return Call<QOX_ElementGetCharIterator>(env, element); }
NATIVE(void, pdf_Element_SetTextData, jlong element, jbyteArray data) {
  Call<QOX_ElementSetTextData>(env, element, data);
}
// SetTextData does not call this, so Java asks for the update as a step of its own.
NATIVE(void, pdf_Element_UpdateTextMetrics, jlong element) { Call<QOX_ElementUpdateTextMetrics>(env, element); }
// The part after the two underscores is the JNI signature that tells overloads apart: J is a long
// and D a double. It has to match the Java declaration, or the method is not found at run time.
NATIVE(void, pdf_Element_SetTextMatrix__JJ, jlong element, jlong matrix) {
  Call<QOX_ElementSetTextMatrix>(env, element, matrix);
}
// The numbers go on in the order of a PDF matrix, where the last two, h and v, are the
// translation.
NATIVE(void, pdf_Element_SetTextMatrix__JDDDDDD, jlong element, jdouble a, jdouble b, jdouble c, jdouble d, jdouble h,
       jdouble v) {
  Call<QOX_ElementSetTextMatrixEntries>(env, element, a, b, c, d, h, v);
}
NATIVE(void, pdf_Element_SetPosAdjustment, jlong element, jdouble adjustment) {
  Call<QOX_ElementSetPosAdjustment>(env, element, adjustment);
}
// A native method returns one value, so the pair that SetNewTextLineOffset takes as x and y comes
// back as an array.
NATIVE(jdoubleArray, pdf_Element_GetNewTextLineOffset, jlong element) {
  return CallFor<jdoubleArray, QOX_ElementGetNewTextLineOffset>(env, element);
}
NATIVE(void, pdf_Element_SetNewTextLineOffset, jlong element, jdouble x, jdouble y) {
  Call<QOX_ElementSetNewTextLineOffset>(env, element, x, y);
}
NATIVE(jlong, pdf_Element_GetMCTag, jlong element) { return Call<QOX_ElementGetMCTag>(env, element); }
NATIVE(jlong, pdf_Element_GetMCPropertyDict, jlong element) { return Call<QOX_ElementGetMCPropertyDict>(env, element); }
