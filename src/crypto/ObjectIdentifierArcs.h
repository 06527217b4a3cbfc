#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace qox {

// The numbers of an ASN.1 object identifier, from its content octets; none when they are malformed or a number is too
// large.
std::vector<uint32_t> DecodeOidArcs(std::span<const unsigned char> octets);

}  // namespace qox
