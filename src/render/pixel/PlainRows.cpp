/*
 * Lays premultiplied colours, scaled by their covers, over premultiplied pixels: the scaled colour
 * plus the pixel times 255 less the scaled alpha, divided by 255. The public functions pick the
 * code by the number of components. Most of a long row is done in blocks, and MixRow finishes the
 * pixels that don't fill one; stamps go by four pixels throughout. Pixels with alpha 0 may hold
 * stray colour bytes, so MixPixel, FillRow and MixStampRow take them as empty before adding.
 */
#include "render/pixel/PlainRows.h"

#include "render/pixel/PixelBlock.h"

namespace qox::PDF {
namespace {

template <int N>
void CopyPixel(uint8_t* pixel, const uint8_t* color) {
  std::memcpy(pixel, color, N + 1);
}

template <int N>
[[gnu::always_inline]] inline void MixPixel(uint8_t* pixel, const uint8_t* color, uint32_t cover) {
  const uint8_t alpha = MulByte(color[N], cover);
  // A faint colour can round away: alpha 1 under cover 127 gives 0, and the pixel stays untouched.
  if (alpha == 0) return;
  if constexpr (N >= 3) {
    const FourBytes scaled = FourBytes::Load(color).Scaled(cover);
    (pixel[N] == 0 ? scaled : scaled + FourBytes::Load(pixel).Scaled(255u - alpha)).Store(pixel);
  } else {
    const uint8_t scaled = MulByte(color[0], cover);
    pixel[0] = pixel[N] == 0 ? scaled : ToByteClamped(scaled + Div255(pixel[0] * (255u - alpha)));
  }
  // With 3 components the fourth byte in FourBytes was alpha, so it is already mixed. Otherwise
  // alpha lies outside what was mixed above.
  if constexpr (N != 3) pixel[N] = UnionByte(pixel[N], alpha);
}

template <int N>
void MixRow(uint8_t* pixels, int32_t count, const uint8_t* colors, int color_step, const uint8_t* covers,
            int cover_step) {
  for (; count > 0; --count, pixels += N + 1, colors += color_step, covers += cover_step) {
    if (*covers == 255 && colors[N] == 255)
      CopyPixel<N>(pixels, colors);
    else if (*covers)
      MixPixel<N>(pixels, colors, *covers);
  }
}

// Four pixels of 4 bytes, a word each
using Words = uint32_t __attribute__((vector_size(16)));
using Halves = uint16_t __attribute__((vector_size(16)));
using Bytes = uint8_t __attribute__((vector_size(16)));

// Each factor stands in both halves of its word.
Words MulWords(Words pixels, Words factors) {
  // Alternate bytes get 16 bits each, enough for 255 * 255 + 128 and the correction after it. For
  // 200 * 128: 25728, plus its upper byte 100 is 25828, whose upper byte is the result, 100. Odd
  // results stay in the upper byte, where they belong.
  const Halves f = reinterpret_cast<Halves>(factors);
  Halves even = reinterpret_cast<Halves>(pixels & 0xFF00FF) * f + 128;
  Halves odd = reinterpret_cast<Halves>(pixels >> 8 & 0xFF00FF) * f + 128;
  even = (even + (even >> 8)) >> 8;
  odd = (odd + (odd >> 8)) & 0xFF00;
  return reinterpret_cast<Words>(even | odd);
}

// Four bytes as factors
Words SpreadBytes(uint32_t bytes) {
  // The first shuffle widens each byte to 16 bits with a zero, the second doubles it: 0x40 becomes
  // the word 0x00400040, as MulWords wants it.
  const Bytes b = reinterpret_cast<Bytes>(Words{bytes});
  const Halves h = reinterpret_cast<Halves>(
      __builtin_shufflevector(b, Bytes{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23));
  return reinterpret_cast<Words>(__builtin_shufflevector(h, h, 0, 8, 1, 9, 2, 10, 3, 11));
}

// Colours for screens go by blocks; returns the pixels done.
int32_t MixBlocks(uint8_t* pixels, int32_t count, const uint8_t* colors, int color_step, const uint8_t* covers,
                  int cover_step) {
  constexpr int kPixels = PixelBlock::kPixels;
  int32_t done = 0;
  for (; done + kPixels <= count; done += kPixels) {
    // A step that isn't 0 must be 4 for colours, and 1 for covers, because blocks read them
    // without gaps.
    PixelBlock block = color_step ? PixelBlock::Load(colors + done * 4) : PixelBlock::Repeat(colors);
    if (cover_step || *covers != 255) {
      uint8_t same[kPixels];
      if (!cover_step) std::memset(same, *covers, kPixels);
      block.Scale(cover_step ? covers + done : same);
    }
    block.PaintOn(pixels + done * 4);
  }
  return done;
}

// Long rows go by blocks that hold whole pixels of each size and whole vectors.
constexpr int kBlock = 80;

template <int N>
void RemoveEmpty(uint8_t* block) {  // pixels without alpha may hold anything
  for (int i = 0; i < kBlock; i += N + 1) {
    if constexpr (N == 3) {
      uint32_t pixel;
      std::memcpy(&pixel, block + i, 4);
      // Alpha is the top byte of the word, so a value up to 0xFFFFFF has none and is cleared,
      // without a branch.
      pixel &= pixel > 0xFFFFFF ? 0xFFFFFFFF : 0;
      std::memcpy(block + i, &pixel, 4);
    } else if (block[i + N] == 0) {
      std::memset(block + i, 0, N);
    }
  }
}

template <int N>
void FillRow(uint8_t* pixels, int32_t count, const uint8_t* color, uint8_t cover) {
  constexpr int kPixels = kBlock / (N + 1);
  const uint8_t alpha = MulByte(color[N], cover);
  if (alpha == 0) return;
  if (count >= kPixels) {
    uint8_t scaled[N + 1];
    // Held to alpha so that the sums below fit a byte: the pattern is at most alpha, the pixel's
    // part at most 255 less alpha.
    for (int i = 0; i <= N; ++i) scaled[i] = std::min(MulByte(color[i], cover), alpha);
    alignas(16) uint8_t pattern[kBlock];
    for (int i = 0; i < kBlock; i += N + 1) std::memcpy(pattern + i, scaled, N + 1);
    const uint16_t rest = 255 - alpha;
    for (; count >= kPixels; count -= kPixels, pixels += kBlock) {
      if (rest) {
        // Has to come before the mixing, which would add stray colours to the new ones.
        RemoveEmpty<N>(pixels);
        for (int i = 0; i < kBlock; ++i) {
          // Division by 255 with rounding, within 16 bits: pixel 100 with rest 127 gives 12828,
          // then 12878 >> 8 = 50.
          const auto t = static_cast<uint16_t>(pixels[i] * rest + 128);
          pixels[i] = static_cast<uint8_t>(pattern[i] + (static_cast<uint16_t>(t + (t >> 8)) >> 8));
        }
      } else {
        std::memcpy(pixels, pattern, kBlock);
      }
    }
  }
  // Takes rows shorter than a block and the ends of longer ones; steps of 0 repeat the colour and
  // the cover.
  MixRow<N>(pixels, count, color, 0, &cover, 0);
}

}  // namespace

void MixPlainRow(uint8_t* pixels, int32_t count, int components, const uint8_t* colors, int color_step,
                 const uint8_t* covers, int cover_step) {
  switch (components) {
    case 1:
      return MixRow<1>(pixels, count, colors, color_step, covers, cover_step);
    case 3: {
      const int32_t done = MixBlocks(pixels, count, colors, color_step, covers, cover_step);
      // Multiplying `done` by the steps keeps a single colour or cover in place when its step is
      // 0.
      return MixRow<3>(pixels + done * 4, count - done, colors + done * color_step, color_step,
                       covers + done * cover_step, cover_step);
    }
    default:
      return MixRow<4>(pixels, count, colors, color_step, covers, cover_step);
  }
}

void MixStampRow(uint8_t* pixels, int32_t count, const uint8_t* color, const uint8_t* covers) {
  uint32_t whole;
  std::memcpy(&whole, color, 4);
  const Words colors{whole, whole, whole, whole};
  for (int32_t i = 0; i < count; i += 4) {
    uint32_t cover;
    std::memcpy(&cover, covers + i, 4);
    // Four covers of 0 leave their pixels unread and unwritten.
    if (cover == 0) continue;
    const Words above = MulWords(colors, SpreadBytes(cover));
    Words below;
    std::memcpy(&below, pixels + i * 4, sizeof below);
    below &= reinterpret_cast<Words>(below > 0xFFFFFF);  // pixels without alpha may hold anything
    const Words rest = 255 - (above >> 24);
    // The factor goes into both halves of each word for MulWords. The words are added whole, so
    // `color` must be premultiplied: a component above its alpha could carry into the next byte.
    below = above + MulWords(below, rest | rest << 16);
    std::memcpy(pixels + i * 4, &below, sizeof below);
  }
}

void FillPlainRow(uint8_t* pixels, int32_t count, int components, const uint8_t* color, uint8_t cover) {
  switch (components) {
    case 1:
      return FillRow<1>(pixels, count, color, cover);
    case 3:
      return FillRow<3>(pixels, count, color, cover);
    default:
      return FillRow<4>(pixels, count, color, cover);
  }
}

}  // namespace qox::PDF
