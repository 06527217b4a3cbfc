// SHA-256 on the processor's own instructions. They keep the state in two halves, (a b e f) and (c d g h), and do two
// rounds at a time.
#include "base/values/Sha2Rounds.h"

#ifdef __x86_64__
#include <cpuid.h>
#include <immintrin.h>

#include <utility>

#define SHA_TARGET __attribute__((target("sha,sse4.1")))

namespace qox {
namespace {

SHA_TARGET __m128i Load(const void* p) noexcept { return _mm_loadu_si128(static_cast<const __m128i*>(p)); }

SHA_TARGET void Compress(const uint8_t* block, uint32_t* state) noexcept {
  const __m128i to_big_endian = _mm_set_epi64x(0x0c0d0e0f08090a0b, 0x0405060700010203);
  __m128i words[4];  // the last 16 of the schedule
  for (int i = 0; i < 4; ++i) words[i] = _mm_shuffle_epi8(Load(block + 16 * i), to_big_endian);

  const __m128i badc = _mm_shuffle_epi32(Load(state), 0xB1), hgfe = _mm_shuffle_epi32(Load(state + 4), 0x1B);
  const __m128i first_abef = _mm_alignr_epi8(badc, hgfe, 8), first_cdgh = _mm_blend_epi16(hgfe, badc, 0xF0);
  __m128i abef = first_abef, cdgh = first_cdgh;
  for (int i = 0; i < 16; ++i) {
    __m128i& next = words[i % 4];
    if (i >= 4) {
      const __m128i before = words[(i + 3) % 4];
      next = _mm_sha256msg1_epu32(next, words[(i + 1) % 4]);
      next = _mm_add_epi32(next, _mm_alignr_epi8(before, words[(i + 2) % 4], 4));
      next = _mm_sha256msg2_epu32(next, before);
    }
    const __m128i sum = _mm_add_epi32(next, Load(kSha256Constants.data() + 4 * i));
    cdgh = _mm_sha256rnds2_epu32(cdgh, abef, sum);
    abef = _mm_sha256rnds2_epu32(abef, cdgh, _mm_shuffle_epi32(sum, 0x0E));
  }
  abef = _mm_shuffle_epi32(_mm_add_epi32(abef, first_abef), 0x1B);  // feba
  cdgh = _mm_shuffle_epi32(_mm_add_epi32(cdgh, first_cdgh), 0xB1);  // dchg
  _mm_storeu_si128(reinterpret_cast<__m128i*>(state), _mm_blend_epi16(abef, cdgh, 0xF0));
  _mm_storeu_si128(reinterpret_cast<__m128i*>(state + 4), _mm_alignr_epi8(cdgh, abef, 8));
}

}  // namespace

Sha256Rounds GetSha256Instructions() noexcept {
  static const bool has_them = [] {  // __builtin_cpu_supports would ask the processor at every start of a program
    unsigned ignored, more = 0, features = 0;
    __get_cpuid(1, &ignored, &ignored, &features, &ignored);
    __get_cpuid_count(7, 0, &ignored, &more, &ignored, &ignored);
    return (features & bit_SSE4_1) && (more & bit_SHA);
  }();
  return has_them ? Compress : nullptr;
}

}  // namespace qox
#else
qox::Sha256Rounds qox::GetSha256Instructions() noexcept { return nullptr; }
#endif
