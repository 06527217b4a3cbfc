// AES on the processor's own instructions. Several blocks run side by side, since one round takes longer to finish
// than to start.
#include "base/values/AesEngine.h"

#ifdef __x86_64__
#include <cpuid.h>
#include <immintrin.h>

#define AES_TARGET __attribute__((target("aes,sse2")))

namespace qox {
namespace {

__m128i LoadBlock(const uint8_t* p) noexcept { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(p)); }
void StoreBlock(uint8_t* p, __m128i block) noexcept { _mm_storeu_si128(reinterpret_cast<__m128i*>(p), block); }

template <bool kDecrypt, int kCount>
AES_TARGET void RunSideBySide(const uint8_t* in, uint8_t* out, const AesKeySchedule& schedule) noexcept {
  constexpr int kStep = kDecrypt ? -16 : 16;
  const uint8_t* key = schedule.roundKeys + (kDecrypt ? schedule.lastRoundKey : 0);
  const uint8_t* const last_key = schedule.roundKeys + (kDecrypt ? 0 : schedule.lastRoundKey);
  __m128i block[kCount];
  for (int i = 0; i < kCount; ++i) block[i] = _mm_xor_si128(LoadBlock(in + 16 * i), LoadBlock(key));
  for (key += kStep; key != last_key; key += kStep) {
    const __m128i k = LoadBlock(key);
    for (__m128i& b : block) b = kDecrypt ? _mm_aesdec_si128(b, k) : _mm_aesenc_si128(b, k);
  }
  const __m128i k = LoadBlock(last_key);
  for (__m128i& b : block) b = kDecrypt ? _mm_aesdeclast_si128(b, k) : _mm_aesenclast_si128(b, k);
  for (int i = 0; i < kCount; ++i) StoreBlock(out + 16 * i, block[i]);
}

template <bool kDecrypt>
AES_TARGET void Run(const uint8_t* in, uint8_t* out, size_t num_blocks, const AesKeySchedule& schedule) noexcept {
  for (; num_blocks >= 8; num_blocks -= 8, in += 128, out += 128) RunSideBySide<kDecrypt, 8>(in, out, schedule);
  for (; num_blocks > 0; --num_blocks, in += 16, out += 16) RunSideBySide<kDecrypt, 1>(in, out, schedule);
}

}  // namespace

const AesEngine* GetAesInstructions() noexcept {
  static const AesEngine engine = {Run<false>, Run<true>};
  static const bool has_them = [] {  // __builtin_cpu_supports would ask the processor at every start of a program
    unsigned ignored, features = 0;
    __get_cpuid(1, &ignored, &ignored, &features, &ignored);
    return (features & bit_AES) != 0;
  }();
  return has_them ? &engine : nullptr;
}

}  // namespace qox
#else
const qox::AesEngine* qox::GetAesInstructions() noexcept { return nullptr; }
#endif
