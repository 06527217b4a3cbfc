// A digest whose algorithm a file names by a number.
#pragma once

#include <variant>

#include "base/values/Md5.h"
#include "base/values/Sha1.h"
#include "base/values/Sha2.h"

namespace qox {

class DigestContext {
public:
  enum Kind : uint32_t { kSHA1 = 1, kSHA256, kSHA384, kSHA512, kMD5 };

  void Init(uint32_t kind) noexcept;
  void Update(const uint8_t* data, size_t size) noexcept;
  // Writes the digest and returns its size: 20, 32, 48, 64 or 16 bytes, and 0 for an unknown kind. The context is ready
  // for the next message.
  size_t Final(uint8_t* digest) noexcept;

private:
  uint32_t m_kind = 0;
  std::variant<std::monostate, SHA1Context, Sha256Context, Sha512Context, MD5Context> m_context;
};

}  // namespace qox
