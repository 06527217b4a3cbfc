/*
 * Reads numbers in groups of seven bits, where a set high bit says that the number goes on: 2A 86
 * F7 0D gives 1.2.113549.
 */
#include "crypto/ObjectIdentifierArcs.h"

#include <algorithm>

namespace qox {

std::vector<uint32_t> DecodeOidArcs(std::span<const unsigned char> octets) {
  if (octets.empty() || (octets.size() == 1 && octets[0] != 0)) return {};
  std::vector<uint32_t> arcs;
  for (size_t i = 0; i < octets.size();) {
    uint32_t arc = 0;
    bool more = true;
    for (; more && i < octets.size(); ++i) {
      // From 2^25 on, seven more bits would no longer fit into 32.
      if (arc >= 1 << 25) return {};
      arc = arc << 7 | (octets[i] & 0x7F);
      more = octets[i] & 0x80;
    }
    if (arcs.empty()) {  // the first two share a number
      // 42 gives 1 and 2; 120 gives 2 and 40, since only after a 2 may the second number pass 39.
      arcs.push_back(std::min(arc / 40, 2u));
      arc -= arcs[0] * 40;
    }
    arcs.push_back(arc);
  }
  return arcs;
}

}  // namespace qox
