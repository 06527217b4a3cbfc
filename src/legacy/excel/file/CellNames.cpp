/*
 * Turns cell positions counted from 0 into names such as "B7", and reads areas.
 */
#include "legacy/excel/file/CellNames.h"

namespace qox::Legacy {

std::string GetColumnName(uint32_t column) {
  std::string name;
  // No letter stands for 0, so 1 is taken off before each division: column 27 gives left 28, then
  // "B", left 1, then "A", so "AB".
  for (uint32_t left = column + 1; left > 0; left = (left - 1) / 26)
    name.insert(name.begin(), static_cast<char>('A' + (left - 1) % 26));
  return name;
}

std::string GetCellName(OldCell cell) { return GetColumnName(cell.column) + std::to_string(cell.row + 1); }

std::string GetAreaName(const OldArea& area) {
  const std::string first = GetCellName(area.first);
  return area.first == area.last ? first : first + ":" + GetCellName(area.last);
}

OldArea ReadArea(ByteReader& reader) {
  OldArea area;
  area.first.row = reader.Read<uint16_t>();
  area.last.row = reader.Read<uint16_t>();
  area.first.column = reader.Read<uint16_t>();
  area.last.column = reader.Read<uint16_t>();
  return area;
}

}  // namespace qox::Legacy
