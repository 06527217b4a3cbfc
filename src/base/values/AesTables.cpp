// AES on lookup tables, each entry of which is one byte's whole way through a round.
#include <array>
#include <bit>
#include <cstring>

#include "base/values/AesEngine.h"

namespace qox {
namespace {

using Bytes = std::array<uint8_t, 256>;
using Words = std::array<uint32_t, 256>;

// Products in the field of AES
constexpr uint8_t Times2(uint8_t x) noexcept { return static_cast<uint8_t>(x << 1 ^ (x >> 7) * 0x1B); }
constexpr uint32_t Times(uint8_t x, int factor) noexcept {
  uint8_t product = 0;
  for (; factor != 0; factor >>= 1, x = Times2(x))
    if (factor & 1) product ^= x;
  return product;
}

constexpr Bytes MakeSBox() noexcept {
  Bytes box{};
  box[0] = 0x63;
  uint8_t x = 1;
  uint8_t inverse = 1;  // of x: while x runs through the powers of 3, this runs through those of 1/3
  do {
    x = static_cast<uint8_t>(Times(x, 3));
    inverse = static_cast<uint8_t>(Times(inverse, 0xF6));
    box[x] =
        inverse ^ std::rotl(inverse, 1) ^ std::rotl(inverse, 2) ^ std::rotl(inverse, 3) ^ std::rotl(inverse, 4) ^ 0x63;
  } while (x != 1);
  return box;
}

constexpr Bytes Inverted(const Bytes& box) noexcept {
  Bytes inverse{};
  for (int i = 0; i < 256; ++i) inverse[box[i]] = static_cast<uint8_t>(i);
  return inverse;
}

// The substituted byte times one column of the mixing matrix, for each of the four places that the byte may have.
constexpr std::array<Words, 4> MakeRound(const Bytes& box, int f0, int f1, int f2, int f3) noexcept {
  std::array<Words, 4> round{};
  for (int i = 0; i < 256; ++i) {
    const uint8_t s = box[i];
    const uint32_t column = Times(s, f0) | Times(s, f1) << 8 | Times(s, f2) << 16 | Times(s, f3) << 24;
    for (int place = 0; place < 4; ++place) round[place][i] = std::rotl(column, 8 * place);
  }
  return round;
}

constexpr Bytes kSBox = MakeSBox();
constexpr Bytes kInverseSBox = Inverted(kSBox);
constexpr std::array<Words, 4> kRound = MakeRound(kSBox, 2, 1, 1, 3);
constexpr std::array<Words, 4> kInverseRound = MakeRound(kInverseSBox, 14, 9, 13, 11);

// Columns are words whose lowest byte comes first.
uint32_t Load(const uint8_t* bytes) noexcept {
  return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | static_cast<uint32_t>(bytes[3]) << 24;
}

void Store(uint32_t word, uint8_t* bytes) noexcept {
  for (int i = 0; i < 4; ++i) bytes[i] = static_cast<uint8_t>(word >> 8 * i);
}

uint8_t Byte(uint32_t word, int i) noexcept { return static_cast<uint8_t>(word >> 8 * i); }

uint32_t Substituted(uint32_t word, const Bytes& box) noexcept {
  return box[Byte(word, 0)] | box[Byte(word, 1)] << 8 | box[Byte(word, 2)] << 16 |
         static_cast<uint32_t>(box[Byte(word, 3)]) << 24;
}

// Rows shift to the left when encrypting, to the right when decrypting, and the round keys run the other way.
template <bool kDecrypt>
void Run(const uint8_t* in, uint8_t* out, size_t num_blocks, const AesKeySchedule& schedule) noexcept {
  constexpr int kShift = kDecrypt ? 3 : 1;
  constexpr const std::array<Words, 4>& t = kDecrypt ? kInverseRound : kRound;
  constexpr const Bytes& box = kDecrypt ? kInverseSBox : kSBox;
  constexpr int kStep = kDecrypt ? -16 : 16;
  const uint8_t* const first_key = schedule.roundKeys + (kDecrypt ? schedule.lastRoundKey : 0);
  const uint8_t* const last_key = schedule.roundKeys + (kDecrypt ? 0 : schedule.lastRoundKey);
  for (; num_blocks > 0; --num_blocks, in += 16, out += 16) {
    uint32_t state[4];
    for (int i = 0; i < 4; ++i) state[i] = Load(in + 4 * i) ^ Load(first_key + 4 * i);
    const auto shifted = [&state](int column, int row) { return Byte(state[(column + row * kShift) % 4], row); };
    uint32_t next[4];
    for (const uint8_t* key = first_key + kStep; key != last_key; key += kStep) {
      for (int i = 0; i < 4; ++i)
        next[i] =
            t[0][shifted(i, 0)] ^ t[1][shifted(i, 1)] ^ t[2][shifted(i, 2)] ^ t[3][shifted(i, 3)] ^ Load(key + 4 * i);
      std::memcpy(state, next, sizeof state);
    }
    for (int i = 0; i < 4; ++i)
      next[i] = shifted(i, 0) | shifted(i, 1) << 8 | shifted(i, 2) << 16 | static_cast<uint32_t>(shifted(i, 3)) << 24;
    for (int i = 0; i < 4; ++i) Store(Substituted(next[i], box) ^ Load(last_key + 4 * i), out + 4 * i);
  }
}

}  // namespace

const AesEngine kAesTables = {Run<false>, Run<true>};

void ExpandAesKey(const uint8_t* key, int key_words, AesKeySchedule& schedule) noexcept {
  const int num_words = 4 * (key_words + 7);
  std::memcpy(schedule.roundKeys, key, 4 * key_words);
  uint8_t constant = 1;
  for (int i = key_words; i < num_words; ++i) {
    uint32_t word = Load(schedule.roundKeys + 4 * (i - 1));
    if (i % key_words == 0) {
      word = Substituted(std::rotr(word, 8), kSBox) ^ constant;
      constant = Times2(constant);
    } else if (key_words > 6 && i % key_words == 4) {
      word = Substituted(word, kSBox);
    }
    Store(word ^ Load(schedule.roundKeys + 4 * (i - key_words)), schedule.roundKeys + 4 * i);
  }
  schedule.lastRoundKey = static_cast<uint8_t>(4 * num_words - 16);
  schedule.cfbPosition = 0;
}

void ExpandAesDecryptKey(const uint8_t* key, int key_words, AesKeySchedule& schedule) noexcept {
  ExpandAesKey(key, key_words, schedule);
  for (uint8_t* word = schedule.roundKeys + 16; word != schedule.roundKeys + schedule.lastRoundKey; word += 4) {
    // The table substitutes before it mixes: the S-box undoes that.
    Store(kInverseRound[0][kSBox[word[0]]] ^ kInverseRound[1][kSBox[word[1]]] ^ kInverseRound[2][kSBox[word[2]]] ^
              kInverseRound[3][kSBox[word[3]]],
          word);
  }
}

}  // namespace qox
