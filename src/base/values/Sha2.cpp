#include "base/values/Sha2.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "base/values/BlockBuffer.h"

namespace qox {
namespace {

// Fractions of the cube roots of the first 80 primes. SHA-256 takes the upper half of the first 64.
constexpr uint64_t kRoundConstants[80] = {
    0x428a2f98d728ae22, 0x7137449123ef65cd, 0xb5c0fbcfec4d3b2f, 0xe9b5dba58189dbbc, 0x3956c25bf348b538,
    0x59f111f1b605d019, 0x923f82a4af194f9b, 0xab1c5ed5da6d8118, 0xd807aa98a3030242, 0x12835b0145706fbe,
    0x243185be4ee4b28c, 0x550c7dc3d5ffb4e2, 0x72be5d74f27b896f, 0x80deb1fe3b1696b1, 0x9bdc06a725c71235,
    0xc19bf174cf692694, 0xe49b69c19ef14ad2, 0xefbe4786384f25e3, 0x0fc19dc68b8cd5b5, 0x240ca1cc77ac9c65,
    0x2de92c6f592b0275, 0x4a7484aa6ea6e483, 0x5cb0a9dcbd41fbd4, 0x76f988da831153b5, 0x983e5152ee66dfab,
    0xa831c66d2db43210, 0xb00327c898fb213f, 0xbf597fc7beef0ee4, 0xc6e00bf33da88fc2, 0xd5a79147930aa725,
    0x06ca6351e003826f, 0x142929670a0e6e70, 0x27b70a8546d22ffc, 0x2e1b21385c26c926, 0x4d2c6dfc5ac42aed,
    0x53380d139d95b3df, 0x650a73548baf63de, 0x766a0abb3c77b2a8, 0x81c2c92e47edaee6, 0x92722c851482353b,
    0xa2bfe8a14cf10364, 0xa81a664bbc423001, 0xc24b8b70d0f89791, 0xc76c51a30654be30, 0xd192e819d6ef5218,
    0xd69906245565a910, 0xf40e35855771202a, 0x106aa07032bbd1b8, 0x19a4c116b8d2d0c8, 0x1e376c085141ab53,
    0x2748774cdf8eeb99, 0x34b0bcb5e19b48a8, 0x391c0cb3c5c95a63, 0x4ed8aa4ae3418acb, 0x5b9cca4f7763e373,
    0x682e6ff3d6b2b8a3, 0x748f82ee5defb2fc, 0x78a5636f43172f60, 0x84c87814a1f0ab72, 0x8cc702081a6439ec,
    0x90befffa23631e28, 0xa4506cebde82bde9, 0xbef9a3f7b2c67915, 0xc67178f2e372532b, 0xca273eceea26619c,
    0xd186b8c721c0c207, 0xeada7dd6cde0eb1e, 0xf57d4f7fee6ed178, 0x06f067aa72176fba, 0x0a637dc5a2c898a6,
    0x113f9804bef90dae, 0x1b710b35131c471b, 0x28db77f523047d84, 0x32caab7b40c72493, 0x3c9ebe0a15c9bebc,
    0x431d67c49c100d4c, 0x4cc5d4becb3e42b6, 0x597f299cfc657e2a, 0x5fcb6fab3ad6faec, 0x6c44198c4a475817,
};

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
  static constexpr uint32_t Constant(int i) noexcept { return kRoundConstants[i] >> 32; }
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
  for (size_t i = 0; i < sizeof(Word); ++i) word = word << 8 | bytes[i];
  return word;
}

template <class Word>
void Store(Word word, uint8_t* bytes) noexcept {
  for (size_t i = sizeof(Word); i-- > 0; word >>= 8) bytes[i] = static_cast<uint8_t>(word);
}

template <class Word>
void Compress(const uint8_t* block, Word* state) noexcept {
  using S = Shape<Word>;
  Word schedule[S::kRounds];
  for (int i = 0; i < 16; ++i) schedule[i] = Load<Word>(block + i * sizeof(Word));
  for (int i = 16; i < S::kRounds; ++i)
    schedule[i] = S::Sigma1(schedule[i - 2]) + schedule[i - 7] + S::Sigma0(schedule[i - 15]) + schedule[i - 16];

  auto [a, b, c, d, e, f, g, h] = reinterpret_cast<Word(&)[8]>(*state);
  for (int i = 0; i < S::kRounds; ++i) {
    const Word t1 = h + S::Sum1(e) + (g ^ (e & (f ^ g))) + S::Constant(i) + schedule[i];
    const Word t2 = S::Sum0(a) + ((a & b) | (c & (a | b)));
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

template <class Word>
void Final(Sha2Context<Word>* context, uint8_t* digest, int num_words) noexcept {
  constexpr size_t kBlock = sizeof context->buffer;
  constexpr size_t kLength = kBlock - 2 * sizeof(Word);  // where the length in bits begins, two words long
  uint8_t* buffer = context->buffer;
  size_t fill = context->byteCount % kBlock;
  buffer[fill++] = 0x80;
  if (fill > kLength) {
    std::memset(buffer + fill, 0, kBlock - fill);
    Compress(buffer, context->state);
    fill = 0;
  }
  std::memset(buffer + fill, 0, kBlock - fill);
  Store<uint64_t>(context->byteCount << 3, buffer + kBlock - 8);
  if constexpr (sizeof(Word) == 8) Store<uint64_t>(context->byteCount >> 61, buffer + kLength);
  Compress(buffer, context->state);
  for (int i = 0; i < num_words; ++i) Store(context->state[i], digest + i * sizeof(Word));
}

}  // namespace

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
  FeedBlocks(context, data, size, Compress<uint32_t>);
}
void Sha512Update(Sha512Context* context, const uint8_t* data, size_t size) noexcept {
  FeedBlocks(context, data, size, Compress<uint64_t>);
}

void Sha256Final(Sha256Context* context, uint8_t digest[32]) noexcept {
  Final(context, digest, 8);
  Sha256Init(context);
}

void Sha384Final(Sha512Context* context, uint8_t digest[48]) noexcept {
  Final(context, digest, 6);
  Sha384Init(context);
}

void Sha512Final(Sha512Context* context, uint8_t digest[64]) noexcept {
  Final(context, digest, 8);
  Sha512Init(context);
}

void Sha256Compress(const uint8_t block[64], uint32_t state[8]) noexcept { Compress(block, state); }
void Sha512Compress(const uint8_t block[128], uint64_t state[8]) noexcept { Compress(block, state); }

}  // namespace qox
