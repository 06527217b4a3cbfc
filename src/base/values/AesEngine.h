// The two ways to run AES over whole blocks. Both read the same key schedules.
#pragma once

#include "base/values/Aes.h"

namespace qox {

struct AesEngine {
  void (*encrypt)(const uint8_t* in, uint8_t* out, size_t num_blocks, const AesKeySchedule& schedule) noexcept;
  void (*decrypt)(const uint8_t* in, uint8_t* out, size_t num_blocks, const AesKeySchedule& schedule) noexcept;
};

extern const AesEngine kAesTables;
const AesEngine* GetAesInstructions() noexcept;  // null when the processor has none

// `key_words` is 4, 6 or 8.
void ExpandAesKey(const uint8_t* key, int key_words, AesKeySchedule& schedule) noexcept;
void ExpandAesDecryptKey(const uint8_t* key, int key_words, AesKeySchedule& schedule) noexcept;

}  // namespace qox
