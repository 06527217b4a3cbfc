// Each component is scaled on its own, as a bilevel image or as one of 8 bits.
#include "io/images/ImageResample.h"

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"
#include "io/images/Leptonica.h"

namespace qox::Common {
namespace {

// A sample as 8 bits, but one of a single bit stays 0 or 1
unsigned char Get8BitSample(const unsigned char* row, size_t index, uint32_t bits) {
  // For 16 bits this is the first byte of the sample: index 3 is read at byte 6.
  if (bits >= 8) return row[index * bits / 8];
  const size_t position = index * bits;
  const unsigned max = (1u << bits) - 1;
  // Samples are packed from the top bit down. With 2 bits, index 1 begins at bit 2 and is shifted
  // by 8 - 2 - 2 = 4; a value of 1 becomes 1 * 255 / 3 = 85.
  const unsigned sample = row[position / 8] >> (8 - bits - position % 8) & max;
  return bits == 1 ? sample : sample * 255 / max;
}

PixPtr ExtractComponent(const unsigned char* source, uint32_t width, uint32_t height, size_t stride,
                        uint32_t components, uint32_t component, uint32_t bits) {
  // A new pix is all zero, so for a bilevel one it is enough to set the bits that are 1.
  PixPtr pix(pixCreate(width, height, bits == 1 ? 1 : 8));
  if (!pix) return nullptr;
  for (uint32_t y = 0; y < height; ++y) {
    l_uint32* line = pixGetData(pix.get()) + size_t{y} * pixGetWpl(pix.get());
    const unsigned char* row = source + y * stride;
    size_t index = component;
    for (uint32_t x = 0; x < width; ++x, index += components) {
      const unsigned char sample = Get8BitSample(row, index, bits);
      if (bits != 1) {
        SET_DATA_BYTE(line, x, sample);
      } else if (sample) {
        SET_DATA_BIT(line, x);
      }
    }
  }
  return pix;
}

// Bits are set but not cleared, so `result` has to be zero before the first component. Component 1
// of 3 at x = 2 has index 7 and sets 0x01 in the first byte.
void MergeComponent(PIX* pix, uint32_t components, uint32_t component, unsigned char* result, size_t row_size) {
  const uint32_t width = pixGetWidth(pix);
  for (l_int32 y = 0; y < pixGetHeight(pix); ++y, result += row_size) {
    const l_uint32* line = pixGetData(pix) + size_t(y) * pixGetWpl(pix);
    size_t index = component;
    for (uint32_t x = 0; x < width; ++x, index += components) {
      if (pixGetDepth(pix) == 8) {
        result[index] = GET_DATA_BYTE(line, x);
      } else if (GET_DATA_BIT(line, x)) {
        result[index / 8] |= 0x80 >> index % 8;
      }
    }
  }
}

// From the last row up, so that no pixel is overwritten before it was read.
void RepeatPixels(std::vector<unsigned char>& image, uint32_t width, uint32_t height, size_t pixel_size, size_t times) {
  const size_t row_size = width * pixel_size;
  const size_t new_row_size = row_size * times;
  image.resize(std::max(image.size(), new_row_size * times * height));
  for (size_t y = height; y-- > 0;) {
    const unsigned char* row = image.data() + y * row_size;
    unsigned char* block = image.data() + y * times * new_row_size;
    // The widened row goes to the last line of its block, which lies behind the source row when
    // `times` is 2 or more. The lines before it may cover that row, so they are filled after it
    // was read.
    unsigned char* last = block + (times - 1) * new_row_size;
    unsigned char* out = last;
    for (const unsigned char* pixel = row; pixel != row + row_size; pixel += pixel_size) {
      for (size_t i = 0; i < times; ++i, out += pixel_size) std::memcpy(out, pixel, pixel_size);
    }
    for (; block != last; block += new_row_size) std::memcpy(block, last, new_row_size);
  }
}

// Each new pixel becomes the mean of those that it covers.
void AveragePixels(const unsigned char* source, uint32_t width, uint32_t height, size_t stride, uint32_t components,
                   uint32_t new_width, uint32_t new_height, std::vector<unsigned char>& result) {
  // Boxes touch without gap or overlap: 10 columns to 4 begin at 0, 2, 5 and 7, the last ending at
  // 10. The 64-bit index keeps the product from overflowing.
  const auto start_of = [](uint64_t index, uint32_t size, uint32_t new_size) { return index * size / new_size; };
  result.resize(size_t{new_width} * new_height * components);
  unsigned char* out = result.data();
  for (uint32_t new_y = 0; new_y < new_height; ++new_y) {
    const size_t top = start_of(new_y, height, new_height);
    // At least one row, even when this side grows: 2 rows to 4 would otherwise give the first an
    // empty box and a division by zero.
    const size_t bottom = std::max(start_of(new_y + 1ull, height, new_height), top + 1);
    for (uint32_t new_x = 0; new_x < new_width; ++new_x) {
      const size_t left = start_of(new_x, width, new_width);
      const size_t right = std::max(start_of(new_x + 1ull, width, new_width), left + 1);
      for (uint32_t c = 0; c < components; ++c) {
        uint64_t sum = 0;
        for (size_t y = top; y < bottom; ++y)
          for (size_t x = left; x < right; ++x) sum += source[y * stride + x * components + c];
        *out++ = static_cast<unsigned char>(sum / ((bottom - top) * (right - left)));
      }
    }
  }
}

}  // namespace

void ImageResampleImpl(const unsigned char* source, uint32_t& width, uint32_t& height, size_t stride,
                       uint32_t components, uint32_t& bits_per_component, double scale_x, double scale_y,
                       std::vector<unsigned char>& result) {
  SilenceLeptonica();
  // The larger scale decides the sharpening, so 0.5 by 0.9 is scaled with 0.4 and 2.
  const bool reduces = std::max(static_cast<float>(scale_x), static_cast<float>(scale_y)) < 0.7f;
  uint32_t new_width = 0, new_height = 0, new_bits = bits_per_component;
  size_t row_size = 0;
  for (uint32_t c = 0; c < components; ++c) {
    // width, height and bits_per_component have to describe the source for each component, which
    // is why they are updated after the loop.
    PixPtr pout = ExtractComponent(source, width, height, stride, components, c, bits_per_component);
    if (pout) {
      pout.reset(pixScaleGeneral(pout.get(), scale_x, scale_y, reduces ? 0.2f : 0.4f, reduces ? 1 : 2));
    }
    QOX_REQUIRE_AS("pout", pout, "Failed to downsample image.");
    // The first scaled component settles size and depth, as the rounding is Leptonica's. A 1-bit
    // row of 5 pixels with 3 components takes (15 + 7) / 8 = 2 bytes.
    if (c == 0) {
      new_width = pixGetWidth(pout.get());
      new_height = pixGetHeight(pout.get());
      new_bits = pixGetDepth(pout.get());
      row_size = (size_t{new_bits} * components * new_width + 7) / 8;
      result.assign(row_size * new_height, 0);
    }
    MergeComponent(pout.get(), components, c, result.data(), row_size);
  }
  width = new_width;
  height = new_height;
  bits_per_component = new_bits;
}

void ImageResample(std::vector<unsigned char>& image, uint32_t& width, uint32_t& height, size_t stride,
                   uint32_t components, uint32_t& bits_per_component, uint32_t target_width, uint32_t target_height,
                   std::vector<unsigned char>& result) {
  QOX_REQUIRE(width && height && target_width && target_height, "Failed to downsample image.");
  // Leptonica has no answer where one side shrinks much more than the other.
  constexpr uint32_t kMostReduction = 50;
  // The quotients are whole numbers, and one side is enough: 1000 to 20 is averaged, while 999 to
  // 20 gives 49 and is not.
  if (width / target_width >= kMostReduction || height / target_height >= kMostReduction) {
    AveragePixels(image.data(), width, height, stride, components, target_width, target_height, result);
    width = target_width;
    height = target_height;
    return;
  }
  // Rounded down, and 0 when a side shrinks. 10 x 10 to 95 x 45 gives 4: `image` itself grows to
  // 40 x 40, and Leptonica scales the rest by 2.375 and 1.125.
  const uint32_t times = std::min(target_width / width, target_height / height);
  if (times > 3) {
    RepeatPixels(image, width, height, components, times);
    width *= times;
    height *= times;
    // The repeated rows have no padding, and the scales below are taken from the new width and
    // height.
    stride = size_t{width} * components;
  }
  ImageResampleImpl(image.data(), width, height, stride, components, bits_per_component,
                    static_cast<double>(target_width) / width, static_cast<double>(target_height) / height, result);
}

}  // namespace qox::Common
