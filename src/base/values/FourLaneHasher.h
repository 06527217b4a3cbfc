// A 128-bit fingerprint to find equal contents by; it protects nothing. Each piece of the data is cut into four shares,
// one for each of four 32-bit hashes, so that the result depends on where the pieces end.
#pragma once

#include <array>

#include "base/text/StringHasher.h"

namespace qox::Common {

class FourLaneHasher {
public:
  FourLaneHasher& Update(StringRef data) noexcept {
    const auto share = static_cast<uint32_t>((uint64_t{data.size()} + 3) / 4);
    for (StringHasher& lane : m_lanes) lane.Add(data.TakeFront(std::min(share, data.size())));
    return *this;
  }

  // The hashes one after the other, each with its lowest byte first; 0 for one that got no data.
  std::array<unsigned char, 16> Digest() const noexcept {
    std::array<unsigned char, 16> digest;
    for (int i = 0; i < 16; ++i) digest[i] = static_cast<unsigned char>(m_lanes[i / 4].Hash() >> i % 4 * 8);
    return digest;
  }

private:
  std::array<StringHasher, 4> m_lanes;
};

}  // namespace qox::Common
