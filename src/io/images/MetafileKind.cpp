/*
 * Steps over the placement block only when all its 22 bytes are present, then needs four header
 * bytes; the first two, the kind, are not checked.
 */
#include "io/images/MetafileKind.h"

#include <algorithm>

namespace qox::PDF::EMF {

bool IsWMFData(std::span<const unsigned char> data) noexcept {
  constexpr unsigned char kPlaceable[] = {0xD7, 0xCD, 0xC6, 0x9A};
  constexpr size_t kPlaceSize = 22;
  const bool is_placeable = data.size() >= kPlaceSize && std::ranges::equal(data.first(4), kPlaceable);
  const std::span header = data.subspan(is_placeable ? kPlaceSize : 0);
  return header.size() >= 4 && header[2] == 9 && header[3] == 0;
}

}  // namespace qox::PDF::EMF
