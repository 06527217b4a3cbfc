// The RC4 stream cipher of old documents. Encrypting is decrypting.
#pragma once

#include <cstddef>
#include <cstdint>

namespace qox {

struct RC4Context {
  uint8_t i = 0, j = 0;
  uint8_t S[256];
};

// Raises an error for an empty key. Of a key longer than 256 bytes, the first 256 count.
void RC4Init(RC4Context* context, const uint8_t* key, size_t key_size);
// Output may overwrite the input. The next call goes on with the key stream.
void RC4Crypt(RC4Context* context, const uint8_t* in, uint8_t* out, size_t size) noexcept;

}  // namespace qox
