/*
 * Computes SHA-1 over a message fed in pieces. SHA1Update hands the data to FeedBlocks, with
 * SHA1Transform as the step for one block. SHA1Final sends padding and length the same way, writes
 * the digest and resets the context.
 */
#include "base/values/Sha1.h"

#include <bit>
#include <cstring>

#include "base/values/BlockBuffer.h"

namespace qox {
namespace {

// The byte swaps below turn big-endian words into native ones, and back, only on such a machine.
static_assert(std::endian::native == std::endian::little);

}  // namespace

void SHA1Transform(const uint8_t block[64], uint32_t state[5]) noexcept {
  uint32_t words[80];
  std::memcpy(words, block, 64);
  for (int i = 0; i < 16; ++i) words[i] = __builtin_bswap32(words[i]);
  for (int i = 16; i < 80; ++i) words[i] = std::rotl(words[i - 3] ^ words[i - 8] ^ words[i - 14] ^ words[i - 16], 1);

  uint32_t a = state[0], b = state[1], c = state[2], d = state[3], e = state[4];
  const auto rounds = [&](int first, uint32_t constant, auto mix) {
    for (int i = first; i < first + 20; ++i) {
      const uint32_t sum = std::rotl(a, 5) + mix() + e + constant + words[i];
      e = d;
      d = c;
      c = std::rotl(b, 30);
      b = a;
      a = sum;
    }
  };
  rounds(0, 0x5a827999, [&] { return d ^ (b & (c ^ d)); });
  rounds(20, 0x6ed9eba1, [&] { return b ^ c ^ d; });
  rounds(40, 0x8f1bbcdc, [&] { return (b & c) | (d & (b | c)); });
  rounds(60, 0xca62c1d6, [&] { return b ^ c ^ d; });
  const uint32_t sums[5] = {a, b, c, d, e};
  for (int i = 0; i < 5; ++i) state[i] += sums[i];
}

void SHA1Update(SHA1Context* context, const uint8_t* data, size_t size) noexcept {
  FeedBlocks(context, data, size, SHA1Transform);
}

void SHA1Final(uint8_t digest[20], SHA1Context* context) noexcept {
  // Taken before the padding goes in, so that it counts the message alone.
  const uint64_t num_bits = __builtin_bswap64(context->byteCount << 3);
  const uint8_t padding[64] = {0x80};
  // Fills up to 56 bytes modulo 64, which leaves 8 for the length: after 3 bytes it adds 1 + 52 =
  // 53, after 56 bytes a whole 64.
  SHA1Update(context, padding, 1 + (119 - context->byteCount % 64) % 64);
  SHA1Update(context, reinterpret_cast<const uint8_t*>(&num_bits), sizeof num_bits);
  for (uint32_t& word : context->state) word = __builtin_bswap32(word);
  std::memcpy(digest, context->state, 20);
  *context = SHA1Context();
}

}  // namespace qox
