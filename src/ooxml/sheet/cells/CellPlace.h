// Where cells are, and what they are called: "B7" stands in the second column and the seventh row.
#pragma once

#include <algorithm>
#include <optional>
#include <string>

#include "base/core/StringRef.h"

namespace qox::Sheets {

constexpr uint32_t kMostRows = 1 << 20, kMostColumns = 1 << 14;  // that a sheet may have

struct CellPlace {  // from 1
  uint32_t row = 0, column = 0;
  friend auto operator<=>(const CellPlace&, const CellPlace&) = default;
};

struct CellRange {
  CellPlace first, last;

  bool Has(CellPlace place) const {
    return place.row >= first.row && place.row <= last.row && place.column >= first.column &&
           place.column <= last.column;
  }
  friend bool operator==(const CellRange&, const CellRange&) = default;
};

// Both take "$" and blanks around. None for what lies beyond a sheet.
std::optional<CellPlace> ParsePlace(StringRef text);
std::optional<CellRange> ParseRange(StringRef text);  // also "B7", "A:C" and "2:5"

std::string WriteColumn(uint32_t column);  // in letters

}  // namespace qox::Sheets
