// Tells Windows metafiles (WMF) by their first bytes:
//
//   [D7 CD C6 9A, and 18 bytes more: where the picture is to be placed]
//   kind (16 bits)  size of the header in words: 9 (16 bits)  ...
#pragma once

#include <span>

namespace qox::PDF::EMF {

bool IsWMFData(std::span<const unsigned char> data) noexcept;

}  // namespace qox::PDF::EMF
