/*
 * Computes SHA-256, SHA-384 and SHA-512 with one set of templates over the word size. Init sets
 * the start values, Update hands the data to FeedBlocks with Compress as the step for one block,
 * and Final pads the rest, writes the digest and calls Init again. For 32-bit words Compress
 * prefers the rounds that GetSha256Instructions returns; otherwise RunRounds does the work, with
 * its rotations and round count taken from Shape.
 */
#include "base/values/Sha2.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "base/values/BlockBuffer.h"
#include "base/values/Sha2Rounds.h"

namespace qox {
namespace {

// Fractions of the square roots of the first eight primes, and of the next eight. SHA-256 takes the upper half.
constexpr uint64_t kStart512[8] = {
    0x6a09e667f3bcc908, 0xbb67ae8584caa73b, 0x3c6ef372fe94f82b, 0xa54ff53a5f1d36f1,
    0x510e527fade682d1, 0x9b05688c2b3e6c1f, 0x1f83d9abfb41bd6b, 0x5be0cd19137e2179,
};
constexpr uint64_t kStart384[8] = {
    0xcbbb9d5dc1059ed8, 0x629a292a367cd507, 0x9159015a3070dd17, 0x152fecd8f70e5939,
    0x67332667ffc00b31, 0x8eb44a8768581511, 0xdb0c2e0d64f98fa7, 0x47b5481dbefa4fa4,
};

// What tells the two word sizes apart: the number of rounds, and the rotations of the four mixing functions.
template <class Word>
struct Shape;

template <>
struct Shape<uint32_t> {
  static constexpr int kRounds = 64;
  static constexpr uint32_t Constant(int i) noexcept { return kSha256Constants[static_cast<size_t>(i)]; }
  static uint32_t Sum0(uint32_t x) noexcept { return std::rotr(x, 2) ^ std::rotr(x, 13) ^ std::rotr(x, 22); }
  static uint32_t Sum1(uint32_t x) noexcept { return std::rotr(x, 6) ^ std::rotr(x, 11) ^ std::rotr(x, 25); }
  static uint32_t Sigma0(uint32_t x) noexcept { return std::rotr(x, 7) ^ std::rotr(x, 18) ^ (x >> 3); }
  static uint32_t Sigma1(uint32_t x) noexcept { return std::rotr(x, 17) ^ std::rotr(x, 19) ^ (x >> 10); }
};

template <>
struct Shape<uint64_t> {
  static constexpr int kRounds = 80;
  static constexpr uint64_t Constant(int i) noexcept { return kRoundConstants[i]; }
  static uint64_t Sum0(uint64_t x) noexcept { return std::rotr(x, 28) ^ std::rotr(x, 34) ^ std::rotr(x, 39); }
  static uint64_t Sum1(uint64_t x) noexcept { return std::rotr(x, 14) ^ std::rotr(x, 18) ^ std::rotr(x, 41); }
  static uint64_t Sigma0(uint64_t x) noexcept { return std::rotr(x, 1) ^ std::rotr(x, 8) ^ (x >> 7); }
  static uint64_t Sigma1(uint64_t x) noexcept { return std::rotr(x, 19) ^ std::rotr(x, 61) ^ (x >> 6); }
};

// Words are big-endian in blocks and digests.
template <class Word>
Word Load(const uint8_t* bytes) noexcept {
  Word word = 0;
  // The first byte ends up highest, whatever the machine's own order: 01 02 03 04 becomes
  // 0x01020304.
  for (size_t i = 0; i < sizeof(Word); ++i) word = word << 8 | bytes[i];
  return word;
}

template <class Word>
void Store(Word word, uint8_t* bytes) noexcept {
  for (size_t i = sizeof(Word); i-- > 0; word >>= 8) bytes[i] = static_cast<uint8_t>(word);
}

template <class Word>
void RunRounds(const uint8_t* block, Word* state) noexcept {
  using S = Shape<Word>;
  Word schedule[S::kRounds];
  for (int i = 0; i < 16; ++i) schedule[i] = Load<Word>(block + i * sizeof(Word));
  for (int i = 16; i < S::kRounds; ++i)
    schedule[i] = S::Sigma1(schedule[i - 2]) + schedule[i - 7] + S::Sigma0(schedule[i - 15]) + schedule[i - 16];

  // The array is copied by auto, so a to h are working values and state keeps the input, to which
  // they are added at the end. The cast gives the pointer its length of 8.
  auto [a, b, c, d, e, f, g, h] = reinterpret_cast<Word(&)[8]>(*state);
  for (int i = 0; i < S::kRounds; ++i) {
    // The bits of e choose between f, where they are 1, and g, where they are 0.
    const Word t1 = h + S::Sum1(e) + (g ^ (e & (f ^ g))) + S::Constant(i) + schedule[i];
    const Word t2 = S::Sum0(a) + ((a & b) | (c & (a | b)));
    // Shifts from h downward, so that each variable is read before it is overwritten; e needs the
    // old d.
    h = g;
    g = f;
    f = e;
    e = d + t1;
    d = c;
    c = b;
    b = a;
    a = t1 + t2;
  }
  const Word sums[8] = {a, b, c, d, e, f, g, h};
  for (int i = 0; i < 8; ++i) state[i] += sums[i];
}

void Compress(const uint8_t* block, uint32_t* state) noexcept {
  // Looked up once, at the first call; null means that RunRounds is used.
  static const Sha256Rounds instructions = GetSha256Instructions();
  (instructions ? instructions : RunRounds<uint32_t>)(block, state);
}
void Compress(const uint8_t* block, uint64_t* state) noexcept { RunRounds(block, state); }

template <class Word>
void Final(Sha2Context<Word>* context, uint8_t* digest, int num_words) noexcept {
  constexpr size_t kBlock = sizeof context->buffer;
  constexpr size_t kLength = kBlock - 2 * sizeof(Word);  // where the length in bits begins, two words long
  uint8_t* buffer = context->buffer;
  size_t fill = context->byteCount % kBlock;
  buffer[fill++] = 0x80;
  // With 55 bytes in a SHA-256 buffer, fill is now 56 and the length still fits; with 56 bytes it
  // is 57, and the length has to go into one more block.
  if (fill > kLength) {
    std::memset(buffer + fill, 0, kBlock - fill);
    Compress(buffer, context->state);
    fill = 0;
  }
  std::memset(buffer + fill, 0, kBlock - fill);
  Store<uint64_t>(context->byteCount << 3, buffer + kBlock - 8);
  // The length of SHA-512 has 128 bits; these are the 3 that the shift above pushes out of the
  // lower 64.
  if constexpr (sizeof(Word) == 8) Store<uint64_t>(context->byteCount >> 61, buffer + kLength);
  Compress(buffer, context->state);
  for (int i = 0; i < num_words; ++i) Store(context->state[i], digest + i * sizeof(Word));
}

}  // namespace

// The buffer stays unset: with byteCount at 0, none of its bytes count.
void Sha256Init(Sha256Context* context) noexcept {
  for (int i = 0; i < 8; ++i) context->state[i] = kStart512[i] >> 32;
  context->byteCount = 0;
}

void Sha384Init(Sha512Context* context) noexcept {
  std::copy_n(kStart384, 8, context->state);
  context->byteCount = 0;
}

void Sha512Init(Sha512Context* context) noexcept {
  std::copy_n(kStart512, 8, context->state);
  context->byteCount = 0;
}

void Sha256Update(Sha256Context* context, const uint8_t* data, size_t size) noexcept {
  // Compress is overloaded; the parameter types of the lambda settle which one is meant.
  FeedBlocks(context, data, size, [](const uint8_t* block, uint32_t* state) { Compress(block, state); });
}
void Sha512Update(Sha512Context* context, const uint8_t* data, size_t size) noexcept {
  FeedBlocks(context, data, size, [](const uint8_t* block, uint64_t* state) { Compress(block, state); });
}

void Sha256Final(Sha256Context* context, uint8_t digest[32]) noexcept {
  Final(context, digest, 8);
  Sha256Init(context);
}

void Sha384Final(Sha512Context* context, uint8_t digest[48]) noexcept {
  // Six of the eight words make the 48 bytes. The context does not record which hash it serves, so
  // the reset must be the one of SHA-384.
  Final(context, digest, 6);
  Sha384Init(context);
}

void Sha512Final(Sha512Context* context, uint8_t digest[64]) noexcept {
  Final(context, digest, 8);
  Sha512Init(context);
}

// Neither pads nor counts: the caller brings a full block and a state that is already set up.
void Sha256Compress(const uint8_t block[64], uint32_t state[8]) noexcept { Compress(block, state); }
void Sha512Compress(const uint8_t block[128], uint64_t state[8]) noexcept { Compress(block, state); }

}  // namespace qox
