// Bytes that are shared and never change: pictures, fonts, parts of packages. They stay as long as somebody has them.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "base/core/StringRef.h"

namespace qox {

struct ByteSpan {
  std::shared_ptr<const void> owner;
  std::span<const unsigned char> bytes;

  ByteSpan() = default;
  ByteSpan(std::shared_ptr<const void> owner, std::span<const unsigned char> bytes)
      : owner(std::move(owner)), bytes(bytes) {}
  explicit ByteSpan(std::vector<unsigned char> data) {
    auto kept = std::make_shared<const std::vector<unsigned char>>(std::move(data));
    bytes = *kept;
    owner = std::move(kept);
  }

  StringRef AsText() const { return {bytes.data(), bytes.size()}; }
};

}  // namespace qox
