/*
 * Turns a library image into one Java int array that carries both the pixels and the size.
 * NewPixels checks the size, sets up a filter that yields RGBA bytes, then reads, repacks and
 * copies one row at a time, so that only a single row is held in native buffers here.
 */
#include "jni/graphics/PixelArray.h"

#include "graphics/image/ImageFile.h"
#include "io/streams/FilterRW.h"

namespace qox::java {

jintArray NewPixels(JNIEnv* env, QOX_Image image) {
  int32_t width = 0, height = 0;
  Check([&] { return QOX_ImageGetImageWidth(image, &width); });
  Check([&] { return QOX_ImageGetImageHeight(image, &height); });
  // Sizes are signed. The test comes before the casts to uint64_t below, which would turn a
  // negative size into a huge positive one.
  QOX_REQUIRE(width > 0 && height > 0, "The image has no pixels");
  Img::RequireFewPixels(static_cast<uint64_t>(width), static_cast<uint64_t>(height));
  QOX_Filter rgba = nullptr;
  Check([&] { return QOX_FilterCreateImage2RGBA(image, false, &rgba); });
  // Takes ownership once the filter exists, so it is freed on each way out, exceptions included.
  // The reader is declared later and therefore goes away before the filter it reads from.
  const std::unique_ptr<Filters::Filter> pixels(reinterpret_cast<Filters::Filter*>(rgba));
  Filters::FilterReader reader(*pixels);
  // The array comes first: Java limits how large it gets, and a small file can pretend to be a large image.
  const jint count = width * height;
  const jintArray result = env->NewIntArray(count + 2);
  // A null array means that Java already has an exception pending, so no further JNI call is made.
  if (!result) throw NothingToDo();
  std::vector<uint8_t> bytes(size_t(width) * 4);
  std::vector<jint> argb(static_cast<size_t>(width));
  for (jint row = 0; row < height; ++row) {
    const size_t read = reader.Read(bytes.data(), bytes.size());
    if (read == 0) break;  // the rest stays transparent
    // After a short read the tail would still hold bytes of the row before. With a width of 3 and
    // 8 bytes read, bytes 8 to 11 are cleared and the third pixel becomes 0.
    std::fill(bytes.begin() + static_cast<ptrdiff_t>(read), bytes.end(), uint8_t{0});
    for (size_t i = 0; i < argb.size(); ++i) {
      const uint8_t* const pixel = &bytes[4 * i];
      // Moves alpha from the last byte to the top: the bytes 11 22 33 FF in hex become 0xFF112233.
      // The bytes are widened to uint32_t first, because shifting a promoted int by 24 could reach
      // its sign bit.
      argb[i] =
          static_cast<jint>(uint32_t{pixel[3]} << 24 | uint32_t{pixel[0]} << 16 | uint32_t{pixel[1]} << 8 | pixel[2]);
    }
    env->SetIntArrayRegion(result, row * width, width, argb.data());
  }
  // The size goes behind the pixels. A 2 by 3 image fills indexes 0 to 5, with the width at 6 and
  // the height at 7.
  const jint size[] = {width, height};
  env->SetIntArrayRegion(result, count, 2, size);
  return result;
}

}  // namespace qox::java
