// SHA-1 (FIPS 180-4), for the keys and digests of old documents.
#pragma once

#include <cstddef>
#include <cstdint>

namespace qox {

struct SHA1Context {
  uint32_t state[5] = {0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0};
  uint64_t byteCount = 0;
  uint8_t buffer[64] = {};  // the block that is not full yet
};

void SHA1Update(SHA1Context* context, const uint8_t* data, size_t size) noexcept;
void SHA1Final(uint8_t digest[20], SHA1Context* context) noexcept;  // the context is ready for the next message
void SHA1Transform(const uint8_t block[64], uint32_t state[5]) noexcept;

}  // namespace qox
