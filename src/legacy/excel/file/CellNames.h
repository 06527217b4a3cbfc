// Cells of old Excel files and their names: "B7" stands in row 6 and column 1.
#pragma once

#include <compare>
#include <cstdint>
#include <string>

#include "legacy/cfb/ByteReader.h"

namespace qox::Legacy {

constexpr uint16_t kLastOldRow = 0xFFFF, kLastOldColumn = 0xFF;

struct OldCell {
  uint16_t row = 0, column = 0;
  friend auto operator<=>(const OldCell&, const OldCell&) = default;
};

struct OldArea {
  OldCell first, last;
  friend bool operator==(const OldArea&, const OldArea&) = default;
};

std::string GetColumnName(uint32_t column);
std::string GetCellName(OldCell cell);
std::string GetAreaName(const OldArea& area);  // "B7", "B7:C9"

OldArea ReadArea(ByteReader& reader);  // first and last row, first and last column: 16 bits each

}  // namespace qox::Legacy
