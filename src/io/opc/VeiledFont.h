// Fonts in packages have their first 32 bytes XORed with a GUID, which some parts have for their name.
#pragma once

#include <span>

#include "base/core/StringRef.h"

namespace qox::opc {

inline constexpr size_t kVeiledBytes = 32;  // every font has more

// Changes the bytes back to what they were; of a plain font, it veils them. The key may be in braces.
void UnveilFont(std::span<unsigned char> font, StringRef key);

}  // namespace qox::opc
