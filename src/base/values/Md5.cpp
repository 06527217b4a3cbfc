/*
 * Computes MD5 digests of data that may arrive in pieces. MD5Update passes the bytes to FeedBlocks
 * together with Compress, which mixes one 64-byte block into the four state words. The context
 * carries the state, the byte count and the unfinished block between calls. MD5Final pads the
 * message, appends its length, copies out the digest and resets the context.
 */
#include "base/values/Md5.h"

#include <bit>
#include <cstring>

#include "base/values/BlockBuffer.h"

namespace qox {
namespace {

// The first 32 bits of |sin i|, i = 1 to 64.
constexpr uint32_t kSines[64] = {
    0xd76aa478, 0xe8c7b756, 0x242070db, 0xc1bdceee, 0xf57c0faf, 0x4787c62a, 0xa8304613, 0xfd469501,
    0x698098d8, 0x8b44f7af, 0xffff5bb1, 0x895cd7be, 0x6b901122, 0xfd987193, 0xa679438e, 0x49b40821,
    0xf61e2562, 0xc040b340, 0x265e5a51, 0xe9b6c7aa, 0xd62f105d, 0x02441453, 0xd8a1e681, 0xe7d3fbc8,
    0x21e1cde6, 0xc33707d6, 0xf4d50d87, 0x455a14ed, 0xa9e3e905, 0xfcefa3f8, 0x676f02d9, 0x8d2a4c8a,
    0xfffa3942, 0x8771f681, 0x6d9d6122, 0xfde5380c, 0xa4beea44, 0x4bdecfa9, 0xf6bb4b60, 0xbebfbc70,
    0x289b7ec6, 0xeaa127fa, 0xd4ef3085, 0x04881d05, 0xd9d4d039, 0xe6db99e5, 0x1fa27cf8, 0xc4ac5665,
    0xf4292244, 0x432aff97, 0xab9423a7, 0xfc93a039, 0x655b59c3, 0x8f0ccc92, 0xffeff47d, 0x85845dd1,
    0x6fa87e4f, 0xfe2ce6e0, 0xa3014314, 0x4e0811a1, 0xf7537e82, 0xbd3af235, 0x2ad7d2bb, 0xeb86d391,
};
constexpr int kRotations[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

// Block words, message length and digest are copied as raw memory, and MD5 defines them all as
// little-endian.
static_assert(std::endian::native == std::endian::little);

void Compress(const uint8_t* block, uint32_t* state) noexcept {
  uint32_t words[16];
  std::memcpy(words, block, sizeof words);
  // The binding copies the four words, so state keeps its old values for the additions at the end.
  auto [a, b, c, d] = reinterpret_cast<uint32_t(&)[4]>(*state);
  for (int i = 0; i < 64; ++i) {
    uint32_t mix;
    int word;
    switch (i / 16) {
      case 0:
        mix = d ^ (b & (c ^ d));
        word = i;
        break;
      case 1:
        mix = c ^ (d & (b ^ c));
        word = 5 * i + 1;
        break;
      case 2:
        mix = b ^ c ^ d;
        word = 3 * i + 5;
        break;
      default:
        mix = c ^ (b | ~d);
        word = 7 * i;
    }
    // Unsigned sums wrap at 32 bits, as MD5 requires. The word index is reduced here: step 17
    // gives 5 * 17 + 1 = 86, so word 6.
    const uint32_t sum = a + mix + kSines[i] + words[word % 16];
    a = d;
    d = c;
    c = b;
    b += std::rotl(sum, kRotations[i / 16][i % 4]);
  }
  const uint32_t sums[4] = {a, b, c, d};
  for (int i = 0; i < 4; ++i) state[i] += sums[i];
}

}  // namespace

void MD5Update(MD5Context* context, const uint8_t* data, size_t size) noexcept {
  FeedBlocks(context, data, size, Compress);
}

void MD5Final(uint8_t digest[16], MD5Context* context) noexcept {
  // Taken before the padding passes through MD5Update, so that it covers the message alone.
  const uint64_t num_bits = context->byteCount << 3;
  const uint8_t padding[64] = {0x80};
  // Fills up to 56 bytes modulo 64, leaving room for the 8 bytes of length. With 3 bytes in the
  // last block this adds 53; with 56 it adds 64, running into another block.
  MD5Update(context, padding, 1 + (119 - context->byteCount % 64) % 64);
  MD5Update(context, reinterpret_cast<const uint8_t*>(&num_bits), sizeof num_bits);
  std::memcpy(digest, context->state, 16);
  *context = MD5Context();
}

void MD5(const uint8_t* data, size_t size, uint8_t digest[16]) noexcept {
  MD5Context context;
  MD5Update(&context, data, size);
  MD5Final(digest, &context);
}

}  // namespace qox
