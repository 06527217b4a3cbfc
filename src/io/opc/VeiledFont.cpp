/*
 * XORs the start of a font with the 16 bytes read from a GUID's digits, so that a second call
 * undoes the first.
 */
#include "io/opc/VeiledFont.h"

#include <algorithm>
#include <array>

namespace qox::opc {

void UnveilFont(std::span<unsigned char> font, StringRef key) {
  std::array<unsigned char, kVeiledBytes / 2> bytes{};  // the last pair of digits comes first
  size_t count = bytes.size();
  for (StringRef rest = key.Trim("{}"); rest.size() > 1 && count > 0;) {
    if (rest.ConsumePrefix("-")) continue;
    uint32_t byte = 0;
    rest.TakeFront(2).ParseHexUInt32(&byte);
    bytes[--count] = static_cast<unsigned char>(byte);
  }
  // The 16 bytes serve twice, for bytes 0 to 15 and 16 to 31; a shorter font ends the loop early.
  for (size_t i = 0; i < std::min(font.size(), kVeiledBytes); ++i) font[i] ^= bytes[i % bytes.size()];
}

}  // namespace qox::opc
