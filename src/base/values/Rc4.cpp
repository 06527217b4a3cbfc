/*
 * Turns a key into a permutation of 256 bytes with RC4Init, from which RC4Crypt then draws the key
 * stream that it XORs with the data.
 */
#include "base/values/Rc4.h"

#include <numeric>
#include <utility>

#include "base/core/Exception.h"

namespace qox {

// Sets S alone: i and j must still be 0 from construction.
void RC4Init(RC4Context* context, const uint8_t* key, size_t key_size) {
  QOX_REQUIRE(key_size > 0, "An RC4 key has at least one byte");
  uint8_t* S = context->S;
  std::iota(S, S + 256, uint8_t{0});
  uint8_t j = 0;
  for (size_t k = 0; k < 256; ++k) {
    j += S[k] + key[k % key_size];
    std::swap(S[k], S[j]);
  }
}

void RC4Crypt(RC4Context* context, const uint8_t* in, uint8_t* out, size_t size) noexcept {
  uint8_t* S = context->S;
  uint8_t i = context->i, j = context->j;
  for (size_t n = 0; n < size; ++n) {
    const uint8_t a = S[++i];
    const uint8_t b = S[j += a];
    S[i] = b;
    S[j] = a;
    // The sum can reach 510 and must wrap at 256 to stay inside S.
    out[n] = in[n] ^ S[uint8_t(a + b)];
  }
  context->i = i;
  context->j = j;
}

}  // namespace qox
