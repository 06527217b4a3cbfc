/*
 * Reduces pictures to black and white or to a palette. Leptonica does the black and white and the
 * faster palette, for which MakePix first copies the rows into a picture of its own; libimagequant
 * does the other palette and reads the caller's rows where they are. The results are copied out
 * into vectors without padding, so no object of either library outlives a call.
 */
#include "graphics/image/Reduction.h"

#include <libimagequant.h>
#include <omp.h>

#include <algorithm>
#include <memory>

#include "base/core/Exception.h"
#include "graphics/image/ImageFile.h"
#include "io/images/Leptonica.h"

namespace qox::Img {
namespace {

constexpr int kThreshold = 127;
constexpr int kOctreeLevel = 4;

// Leptonica reports a failure as a null pointer. It becomes an error here, so callers can use what
// they get unchecked.
PixPtr Require(PIX* pix) {
  QOX_REQUIRE(pix, "The picture is too large to be reduced");
  return PixPtr(pix);
}

// `depth` is 8 for grey rows and 32 for RGBA ones, whose fourth byte is skipped: opacity doesn't
// get into the picture.
PixPtr MakePix(const PixelRows& rows, int depth) {
  SilenceLeptonica();
  RequireMemoryFor(uint64_t{rows.width} * rows.height * static_cast<unsigned>(depth / 8));
  PixPtr pix = Require(pixCreateNoInit(static_cast<l_int32>(rows.width), static_cast<l_int32>(rows.height), depth));
  for (uint32_t y = 0; y < rows.height; ++y) {
    // Lines of a PIX are whole 32-bit words, so their starts are counted in words per line and not
    // by the width.
    l_uint32* const line = pixGetData(pix.get()) + size_t{y} * static_cast<size_t>(pixGetWpl(pix.get()));
    const uint8_t* row = rows.data + y * rows.stride;
    // The macro finds the byte within its word for the machine's byte order. Copying the row with
    // memcpy would mix up the pixels on little-endian machines.
    if (depth == 8)
      for (uint32_t x = 0; x < rows.width; ++x) SET_DATA_BYTE(line, x, row[x]);
    else
      for (uint32_t x = 0; x < rows.width; ++x, row += 4) composeRGBPixel(row[0], row[1], row[2], line + x);
  }
  return pix;
}

template <class Object, void (*destroy)(Object*)>
struct Destroyer {
  void operator()(Object* object) const { destroy(object); }
};

// libimagequant would share its work with other threads, which wait for more in busy loops: that takes several times as
// long. Who exports many pages has threads already.
class WithoutThreads {
public:
  WithoutThreads() { omp_set_num_threads(1); }
  ~WithoutThreads() { omp_set_num_threads(m_before); }

private:
  // Members are initialized before the constructor's body runs, so this still sees the old setting
  // and not the 1.
  const int m_before = omp_get_max_threads();  // the caller's own setting
};

}  // namespace

std::vector<uint8_t> ToMonochrome(const PixelRows& gray, bool dither) {
  const PixPtr source = MakePix(gray, 8);
  const PixPtr bits =
      Require(dither ? pixDitherToBinary(source.get()) : pixThresholdToBinary(source.get(), kThreshold));
  // Ten pixels take (10 + 7) / 8 = 2 bytes. The lines of the PIX are longer, so only these bytes
  // are taken from each.
  const size_t row_size = (size_t{gray.width} + 7) / 8;
  std::vector<uint8_t> result(row_size * gray.height);
  for (uint32_t y = 0; y < gray.height; ++y) {
    l_uint32* const line = pixGetData(bits.get()) + size_t{y} * static_cast<size_t>(pixGetWpl(bits.get()));
    // A set bit is black in Leptonica and white in the result, hence the inversion.
    for (size_t i = 0; i < row_size; ++i) result[y * row_size + i] = static_cast<uint8_t>(~GET_DATA_BYTE(line, i));
  }
  return result;
}

PaletteImage Quantize(const PixelRows& rgba) {
  // Declared first and so destroyed last: the caller's setting comes back only after
  // libimagequant's objects are gone.
  const WithoutThreads one_thread;
  const std::unique_ptr<liq_attr, Destroyer<liq_attr, liq_attr_destroy>> attributes(liq_attr_create());
  QOX_REQUIRE_AS("attr", attributes, "Failed to create image attributes.");
  std::vector<void*> rows;
  // One pointer for each row lets any stride pass without a copy. The image goes on using this
  // array and the pixels, so `rows` has to be declared before it.
  for (uint32_t y = 0; y < rgba.height; ++y) rows.push_back(const_cast<uint8_t*>(rgba.data + y * rgba.stride));
  const auto width = static_cast<int>(rgba.width), height = static_cast<int>(rgba.height);
  const std::unique_ptr<liq_image, Destroyer<liq_image, liq_image_destroy>> image(
      liq_image_create_rgba_rows(attributes.get(), rows.data(), width, height, 0));
  QOX_REQUIRE_AS("image", image, "Failed to create output image.  Its dimensions may be too large.");
  const std::unique_ptr<liq_result, Destroyer<liq_result, liq_result_destroy>> result(
      liq_quantize_image(attributes.get(), image.get()));
  QOX_REQUIRE_AS("res", result, "Failed to quantize ouput image.");

  PaletteImage reduced;
  reduced.indices.resize(size_t{rgba.width} * rgba.height);
  liq_write_remapped_image(result.get(), image.get(), reduced.indices.data(), reduced.indices.size());
  // Taken after the remapping, which may still refine the palette. It belongs to `result`, so the
  // entries are copied; their opacity is left out.
  const liq_palette& palette = *liq_get_palette(result.get());
  for (unsigned i = 0; i < palette.count; ++i) {
    const liq_color& color = palette.entries[i];
    reduced.palette.insert(reduced.palette.end(), {color.r, color.g, color.b});
  }
  return reduced;
}

PaletteImage QuantizeByPopulation(const PixelRows& rgba, bool dither) {
  const PixPtr source = MakePix(rgba, 32);
  const PixPtr pix = Require(pixOctreeQuantByPopulation(source.get(), kOctreeLevel, dither));
  // Few colours may come with fewer bits.
  const PixPtr bytes = Require(pixGetDepth(pix.get()) == 8 ? pixClone(pix.get()) : pixConvertTo8(pix.get(), 1));
  PaletteImage reduced;
  reduced.indices.resize(size_t{rgba.width} * rgba.height);
  for (uint32_t y = 0; y < rgba.height; ++y) {
    l_uint32* const line = pixGetData(bytes.get()) + size_t{y} * static_cast<size_t>(pixGetWpl(bytes.get()));
    for (uint32_t x = 0; x < rgba.width; ++x) reduced.indices[size_t{y} * rgba.width + x] = GET_DATA_BYTE(line, x);
  }
  PIXCMAP* const colors = pixGetColormap(bytes.get());
  // Without a colour map the palette stays empty.
  for (l_int32 i = 0; colors && i < pixcmapGetCount(colors); ++i) {
    l_int32 red, green, blue;
    pixcmapGetColor(colors, i, &red, &green, &blue);
    reduced.palette.insert(reduced.palette.end(),
                           {static_cast<uint8_t>(red), static_cast<uint8_t>(green), static_cast<uint8_t>(blue)});
  }
  return reduced;
}

}  // namespace qox::Img
