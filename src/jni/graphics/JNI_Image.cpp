/*
 * Creates, queries, masks and exports the images of PDF documents for Java. Most functions forward
 * their handles, arrays and paths through Call to one C function each. Two work in several steps:
 * the Create that takes packed int pixels splits them into colors and opacities and joins an image
 * with a soft mask, and GetBitmap writes a PNG into memory and copies it to a Java array.
 * GetRawImageData leaves its int array to NewPixels.
 */
#include "com_kavello_pdf_Image.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "jni/graphics/PixelArray.h"
#include "sdf/objects/Objects.h"

using namespace qox;
using namespace qox::java;

// This Create and the next two differ in where the file comes from: a path, a byte array or the
// handle of a stream. The types at the end of the names keep the overloads apart for JNI.
NATIVE(jlong, pdf_Image_Create__JLjava_lang_String_2J, jlong doc, jstring path, jlong hints) {
  return Call<QOX_ImageCreateFromFile>(env, doc, path, hints);
}
NATIVE(jlong, pdf_Image_Create__J_3BJ, jlong doc, jbyteArray file, jlong hints) {
  return Call<QOX_ImageCreateFromMemory2>(env, doc, file, hints);
}
NATIVE(jlong, pdf_Image_Create__JJJ, jlong doc, jlong file, jlong hints) {
  return Call<QOX_ImageCreateFromStream2>(env, doc, file, hints);
}
NATIVE(jlong, pdf_Image_Create__J_3BIIIJJ, jlong doc, jbyteArray samples, jint width, jint height,
       jint bits_per_component, jlong space, jlong hints) {
  return Call<QOX_ImageCreateFromMemory>(env, doc, samples, width, height, bits_per_component, space, hints);
}
NATIVE(jlong, pdf_Image_Create__JJIIIJJ, jlong doc, jlong samples, jint width, jint height, jint bits_per_component,
       jlong space, jlong hints) {
  return Call<QOX_ImageCreateFromStream>(env, doc, samples, width, height, bits_per_component, space, hints);
}
NATIVE(jlong, pdf_Image_CreateImageMask__J_3BIIJ, jlong doc, jbyteArray samples, jint width, jint height, jlong hints) {
  return Call<QOX_ImageCreateImageMask>(env, doc, samples, width, height, hints);
}
NATIVE(jlong, pdf_Image_CreateImageMask__JJIIJ, jlong doc, jlong samples, jint width, jint height, jlong hints) {
  return Call<QOX_ImageCreateImageMaskFromStream>(env, doc, samples, width, height, hints);
}
NATIVE(jlong, pdf_Image_CreateSoftMask__J_3BIIIJ, jlong doc, jbyteArray samples, jint width, jint height,
       jint bits_per_component, jlong hints) {
  return Call<QOX_ImageCreateSoftMask>(env, doc, samples, width, height, bits_per_component, hints);
}
NATIVE(jlong, pdf_Image_CreateSoftMask__JJIIIJ, jlong doc, jlong samples, jint width, jint height,
       jint bits_per_component, jlong hints) {
  return Call<QOX_ImageCreateSoftMaskFromStream>(env, doc, samples, width, height, bits_per_component, hints);
}
NATIVE(jlong, pdf_Image_Create__J_3BIIIJI, jlong doc, jbyteArray data, jint width, jint height, jint bits_per_component,
       jlong space, jint format) {
  return Call<QOX_ImageCreateDirectFromMemory>(env, doc, data, width, height, bits_per_component, space, format);
}
NATIVE(jlong, pdf_Image_Create__JJIIIJI, jlong doc, jlong data, jint width, jint height, jint bits_per_component,
       jlong space, jint format) {
  return Call<QOX_ImageCreateDirectFromStream>(env, doc, data, width, height, bits_per_component, space, format);
}
NATIVE(jboolean, pdf_Image_IsValid, jlong image) { return Call<QOX_ImageIsValid>(env, image); }
NATIVE(jlong, pdf_Image_GetImageData, jlong image) { return Call<QOX_ImageGetImageData>(env, image); }
NATIVE(jint, pdf_Image_GetImageDataSize, jlong image) { return Call<QOX_ImageGetImageDataSize>(env, image); }
NATIVE(jlong, pdf_Image_GetImageColorSpace, jlong image) { return Call<QOX_ImageGetImageColorSpace>(env, image); }
NATIVE(jint, pdf_Image_GetImageWidth, jlong image) { return Call<QOX_ImageGetImageWidth>(env, image); }
NATIVE(jint, pdf_Image_GetImageHeight, jlong image) { return Call<QOX_ImageGetImageHeight>(env, image); }
NATIVE(jlong, pdf_Image_GetDecodeArray, jlong image) { return Call<QOX_ImageGetDecodeArray>(env, image); }
NATIVE(jint, pdf_Image_GetBitsPerComponent, jlong image) { return Call<QOX_ImageGetBitsPerComponent>(env, image); }
NATIVE(jint, pdf_Image_GetComponentNum, jlong image) { return Call<QOX_ImageGetComponentNum>(env, image); }
NATIVE(jboolean, pdf_Image_IsImageMask, jlong image) { return Call<QOX_ImageIsImageMask>(env, image); }
NATIVE(jboolean, pdf_Image_IsImageInterpolate, jlong image) { return Call<QOX_ImageIsImageInterpolate>(env, image); }
NATIVE(jint, pdf_Image_GetImageRenderingIntent, jlong image) {
  return Call<QOX_ImageGetImageRenderingIntent>(env, image);
}
NATIVE(jlong, pdf_Image_GetMask, jlong image) { return Call<QOX_ImageGetMask>(env, image); }
NATIVE(void, pdf_Image_SetMask, jlong image, jlong stencil) { Call<QOX_ImageSetMask>(env, image, stencil); }
// The color key is a handle of an object, while SetMask takes that of an image. Both are jlong, so
// only the name of the function tells them apart, and a mixed-up handle goes unnoticed by the
// types.
NATIVE(void, pdf_Image_SetMaskObj, jlong image, jlong color_key) {
  Call<QOX_ImageSetMaskWithObj>(env, image, color_key);
}
NATIVE(jlong, pdf_Image_GetSoftMask, jlong image) { return Call<QOX_ImageGetSoftMask>(env, image); }
NATIVE(void, pdf_Image_SetSoftMask, jlong image, jlong soft_mask) { Call<QOX_ImageSetSoftMask>(env, image, soft_mask); }
NATIVE(jint, pdf_Image_Export__JLjava_lang_String_2, jlong image, jstring path) {
  return Call<QOX_ImageExport>(env, image, path);
}
NATIVE(jint, pdf_Image_Export__JJ, jlong image, jlong writer) {
  return Call<QOX_ImageExportFromStream>(env, image, writer);
}
NATIVE(void, pdf_Image_ExportAsTiff__JLjava_lang_String_2, jlong image, jstring path) {
  Call<QOX_ImageExportAsTiff>(env, image, path);
}
// The writer is the address of a FilterWriter, such as GetBitmap makes below. It may still hold
// bytes afterwards, so flushing it is left to its owner.
NATIVE(void, pdf_Image_ExportAsTiff__JJ, jlong image, jlong writer) {
  Call<QOX_ImageExportAsTiffFromStream>(env, image, writer);
}
NATIVE(void, pdf_Image_ExportAsPng__JLjava_lang_String_2, jlong image, jstring path) {
  Call<QOX_ImageExportAsPng>(env, image, path);
}
NATIVE(void, pdf_Image_ExportAsPng__JJ, jlong image, jlong writer) {
  Call<QOX_ImageExportAsPngFromStream>(env, image, writer);
}
// Each int holds one pixel, with opacity in the top byte and then red, green and blue. The rows
// follow each other without gaps.
NATIVE(jlong, pdf_Image_Create__J_3III, jlong doc, jintArray pixels, jint width, jint height) {
  return Enter(env, [&] {
    const Elements<jintArray> argb(env, pixels);
    // The division avoids the product of width and height, which can exceed a jint: 70000 * 70000
    // is 4900000000. It also drops an incomplete row: 100 pixels at width 30 make 3 rows, so
    // height 4 fails. Testing width first keeps zero out of the division.
    QOX_REQUIRE(width > 0 && height > 0 && argb.size / width >= height, "The array has less pixels than the image");
    const size_t count = size_t(width) * size_t(height);
    std::vector<uint8_t> colors, opacities;
    colors.reserve(3 * count);
    opacities.reserve(count);
    for (const jint pixel : std::span(argb.data.get(), count)) {
      // The cast keeps the lowest eight bits, so the sign that the shift drags in does no harm.
      // The pixel 0x80FF4020 gives the colors FF, 40, 20 and the opacity 80.
      for (const int shift : {16, 8, 0}) colors.push_back(static_cast<uint8_t>(pixel >> shift));
      opacities.push_back(static_cast<uint8_t>(pixel >> 24));
    }
    const auto target = reinterpret_cast<QOX_SDFDoc>(doc);
    QOX_Image image = nullptr, soft_mask = nullptr;
    const Argument<QOX_ColorSpace, jlong> rgb(env, Call<QOX_ColorSpaceCreateDeviceRGB>(env));
    // Three components of 8 bits per pixel, without padding: an image of 2 by 2 pixels passes 12
    // bytes here and 4 opacities below.
    Check([&] {
      return QOX_ImageCreateDirectFromMemory(target, colors.data(), colors.size(), width, height, 8, rgb.view, 0,
                                             &image);
    });
    // A picture that is opaque throughout gets no soft mask. A single opacity below 255 is enough
    // to need one, and then it covers all pixels.
    if (std::ranges::any_of(opacities, [](uint8_t opacity) { return opacity != 255; })) {
      // The hints are a one-name array that asks for Flate, which is lossless and so keeps each
      // opacity exact. The holder must outlive the call below, as hints is only a bare pointer
      // into it.
      const SDF::ObjHolder lossless(new SDF::Array);
      lossless->PushBackName("Flate");
      const auto hints = reinterpret_cast<QOX_Obj>(lossless.get());
      Check([&] {
        return QOX_ImageCreateSoftMask(target, opacities.data(), opacities.size(), width, height, 8, hints, &soft_mask);
      });
      Check([&] { return QOX_ImageSetSoftMask(image, soft_mask); });
    }
    return reinterpret_cast<jlong>(image);
  });
}
// Returns the bytes of a whole PNG file, not bare pixels.
NATIVE(jbyteArray, pdf_Image_GetBitmap, jlong image) {
  return Enter(env, [&] {
    Filters::MemoryFilter memory(1 << 16, false);
    Filters::FilterWriter writer(memory);
    Check([&] {
      return QOX_ImageExportAsPngFromStream(reinterpret_cast<QOX_Image>(image),
                                            reinterpret_cast<QOX_FilterWriter>(&writer));
    });
    // The writer may still hold the last bytes, so without the flush before Count the PNG could
    // lose its end.
    writer.Flush();
    // Copied while memory still exists, since its buffer goes away with this call.
    return NewArray(env, std::span(memory.GetBuffer(), memory.Count()));
  });
}
NATIVE(jintArray, pdf_Image_GetRawImageData, jlong image) {
  return Enter(env, [&] { return NewPixels(env, reinterpret_cast<QOX_Image>(image)); });
}
