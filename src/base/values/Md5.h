// MD5 (RFC 1321), for the keys of old encrypted documents. It protects nothing any more.
#pragma once

#include <cstddef>
#include <cstdint>

namespace qox {

struct MD5Context {
  uint32_t state[4] = {0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476};
  uint64_t byteCount = 0;
  uint8_t buffer[64];  // the block that is not full yet
};

void MD5Update(MD5Context* context, const uint8_t* data, size_t size) noexcept;
void MD5Final(uint8_t digest[16], MD5Context* context) noexcept;  // the context is ready for the next message

void MD5(const uint8_t* data, size_t size, uint8_t digest[16]) noexcept;

}  // namespace qox
