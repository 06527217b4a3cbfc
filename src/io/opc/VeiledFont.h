// Fonts in packages have their first 32 bytes XORed with a GUID, which some parts have for their name.
#pragma once

#include <vector>

#include "base/core/StringRef.h"

namespace qox::opc {

inline constexpr size_t kVeiledBytes = 32;  // every font has more

// Changes the bytes back to what they were. The key may be in braces.
void UnveilFont(std::vector<unsigned char>& font, StringRef key);

}  // namespace qox::opc
