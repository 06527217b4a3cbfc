// The pixels of images for Java, with their opacity or without
#include "com_kavello_pdf_Image2RGB.h"
#include "com_kavello_pdf_Image2RGBA.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// Three functions take the same picture from different handles, an image, its object or a page
// element, and each gives Java the handle of a filter.
NATIVE(jlong, pdf_Image2RGB_Image2RGBI, jlong image) { return Call<QOX_FilterCreateImage2RGB>(env, image); }
NATIVE(jlong, pdf_Image2RGB_Image2RGBO, jlong image) { return Call<QOX_FilterCreateImage2RGBFromObj>(env, image); }
NATIVE(jlong, pdf_Image2RGB_Image2RGBE, jlong element) {
  return Call<QOX_FilterCreateImage2RGBFromElement>(env, element);
}
// The RGBA variants follow the same three sources but carry one more choice, clear_hidden, which
// goes on to the C function along with the handle.
NATIVE(jlong, pdf_Image2RGBA_Image2RGBAI, jlong image, jboolean clear_hidden) {
  return Call<QOX_FilterCreateImage2RGBA>(env, image, clear_hidden);
}
NATIVE(jlong, pdf_Image2RGBA_Image2RGBAO, jlong image, jboolean clear_hidden) {
  return Call<QOX_FilterCreateImage2RGBAFromObj>(env, image, clear_hidden);
}
NATIVE(jlong, pdf_Image2RGBA_Image2RGBAE, jlong element, jboolean clear_hidden) {
  return Call<QOX_FilterCreateImage2RGBAFromElement>(env, element, clear_hidden);
}
