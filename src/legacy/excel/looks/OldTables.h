// Tables of old Excel sheets.
//
//   table       from byte 19 on 16 bits number of areas, 6 bytes, the areas; 32 bits source: 0 cells; 32 bits each:
//               number, rows of the header, of totals, two unused; 4 bytes, 16 bits flags: 1 a filter; 34 bytes, the
//               name, 16 bits number of columns
//   column      32 bits number, 8 bytes, function, size of a format, 4 bytes, flags, size of another one, 4 bytes; name
//               and title, the formats; with a filter 32 bits size, 2 bytes, the filter
//   table more  from byte 12 on 16 bits: 0 formats; 32 bits number of the table; sizes of the formats in 32 bits each,
//               with the numbers of styles behind the first three; then the formats: header, cells, totals, lines
//               around all, around the header, the totals
#pragma once

#include "io/opc/OfficePackage.h"
#include "legacy/excel/file/CellNames.h"
#include "legacy/excel/looks/OldFormats.h"

namespace qox::Legacy {

struct OldTable {
  enum Lines : uint8_t { e_around_all, e_around_header, e_around_totals };

  uint32_t number = 0, header_rows = 0, total_rows = 0;
  std::string name;
  OldArea area;
  std::vector<std::pair<uint32_t, std::string>> columns;
  std::optional<PartialFormat> lines[3];
};

std::vector<OldTable> ReadTables(const BiffIndex& sheet);
std::vector<PartialFormat> GetFormats(const std::vector<OldTable>& tables);

// Adds their parts; returns the ids of the relationships. The formats are in the styles from `first_format` on.
std::vector<std::string> AddTables(opc::Part& sheet, const std::vector<OldTable>& tables, uint32_t first_format);

}  // namespace qox::Legacy
