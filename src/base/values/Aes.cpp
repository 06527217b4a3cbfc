#include "base/values/Aes.h"

#include <algorithm>
#include <cstring>

#include "base/values/AesEngine.h"

namespace qox {
namespace {

constexpr size_t kChunk = 64 * 16;  // what the chained modes decrypt at a time

const AesEngine& Engine() noexcept {
  static const AesEngine& engine = GetAesInstructions() ? *GetAesInstructions() : kAesTables;
  return engine;
}

bool IsExpanded(const AesKeySchedule& schedule) noexcept {
  return schedule.lastRoundKey == 160 || schedule.lastRoundKey == 192 || schedule.lastRoundKey == 224;
}

void Xor(const uint8_t* a, const uint8_t* b, uint8_t* out, size_t size) noexcept {
  for (size_t i = 0; i < size; ++i) out[i] = a[i] ^ b[i];
}

int Expand(void (*expand)(const uint8_t*, int, AesKeySchedule&) noexcept, const uint8_t* key, int key_words,
           AesKeySchedule* schedule) noexcept {
  expand(key, key_words, *schedule);
  return 0;
}

}  // namespace

int AesExpandKey128(const uint8_t* key, AesKeySchedule* s) noexcept { return Expand(ExpandAesKey, key, 4, s); }
int AesExpandKey192(const uint8_t* key, AesKeySchedule* s) noexcept { return Expand(ExpandAesKey, key, 6, s); }
int AesExpandKey256(const uint8_t* key, AesKeySchedule* s) noexcept { return Expand(ExpandAesKey, key, 8, s); }
int AesExpandDecryptKey128(const uint8_t* key, AesKeySchedule* s) noexcept {
  return Expand(ExpandAesDecryptKey, key, 4, s);
}
int AesExpandDecryptKey192(const uint8_t* key, AesKeySchedule* s) noexcept {
  return Expand(ExpandAesDecryptKey, key, 6, s);
}
int AesExpandDecryptKey256(const uint8_t* key, AesKeySchedule* s) noexcept {
  return Expand(ExpandAesDecryptKey, key, 8, s);
}

int AesEncryptBlock(const uint8_t in[16], uint8_t out[16], const AesKeySchedule* schedule) noexcept {
  if (!IsExpanded(*schedule)) return 1;
  Engine().encrypt(in, out, 1, *schedule);
  return 0;
}

int AesDecryptBlock(const uint8_t in[16], uint8_t out[16], const AesKeySchedule* decrypt_schedule) noexcept {
  return AesEcbDecrypt(in, out, 16, decrypt_schedule);
}

int AesEcbDecrypt(const uint8_t* in, uint8_t* out, size_t size, const AesKeySchedule* decrypt_schedule) noexcept {
  if (size % 16 != 0) return 1;
  if (size == 0) return 0;
  if (!IsExpanded(*decrypt_schedule)) return 1;
  Engine().decrypt(in, out, size / 16, *decrypt_schedule);
  return 0;
}

int AesCbcEncrypt(const AesKeySchedule* schedule, const uint8_t* in, uint8_t* out, size_t size,
                  uint8_t iv[16]) noexcept {
  if (size % 16 != 0) return 1;
  if (size == 0) return 0;
  if (!IsExpanded(*schedule)) return 1;
  const AesEngine& engine = Engine();
  for (; size > 0; size -= 16, in += 16, out += 16) {
    Xor(in, iv, iv, 16);
    engine.encrypt(iv, iv, 1, *schedule);
    std::memcpy(out, iv, 16);
  }
  return 0;
}

int AesCbcDecrypt(const AesKeySchedule* decrypt_schedule, const uint8_t* in, uint8_t* out, size_t size,
                  uint8_t iv[16]) noexcept {
  if (size % 16 != 0) return 1;
  if (size == 0) return 0;
  if (!IsExpanded(*decrypt_schedule)) return 1;
  uint8_t chain[16 + kChunk];  // the IV, then the ciphertext: `out` may overwrite `in`
  while (size > 0) {
    const size_t n = std::min(size, kChunk);
    std::memcpy(chain, iv, 16);
    std::memcpy(chain + 16, in, n);
    Engine().decrypt(chain + 16, out, n / 16, *decrypt_schedule);
    Xor(out, chain, out, n);
    std::memcpy(iv, chain + n, 16);
    in += n;
    out += n;
    size -= n;
  }
  return 0;
}

int AesCfbDecrypt(const uint8_t* in, uint8_t* out, size_t size, uint8_t feedback[16],
                  AesKeySchedule* schedule) noexcept {
  if (size == 0) return 0;
  if (!IsExpanded(*schedule)) return 1;
  // Within a block the feedback holds ciphertext up to the position, and key stream from there on.
  const auto decrypt_bytes = [&](size_t n) {
    for (; n > 0; --n, --size) {
      uint8_t& next = feedback[schedule->cfbPosition];
      const uint8_t c = *in++;
      *out++ = c ^ next;
      next = c;
      schedule->cfbPosition = (schedule->cfbPosition + 1) % 16;
    }
  };
  if (schedule->cfbPosition != 0) decrypt_bytes(std::min<size_t>(size, 16 - schedule->cfbPosition));
  uint8_t chain[16 + kChunk];
  uint8_t key_stream[kChunk];
  while (size >= 16) {
    const size_t n = std::min(size - size % 16, kChunk);
    std::memcpy(chain, feedback, 16);
    std::memcpy(chain + 16, in, n);
    Engine().encrypt(chain, key_stream, n / 16, *schedule);
    Xor(chain + 16, key_stream, out, n);
    std::memcpy(feedback, chain + n, 16);
    in += n;
    out += n;
    size -= n;
  }
  if (size > 0) {
    Engine().encrypt(feedback, feedback, 1, *schedule);
    decrypt_bytes(size);
  }
  return 0;
}

}  // namespace qox
