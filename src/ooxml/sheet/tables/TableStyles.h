// Table styles: what they lay over which region of a table. Workbooks define some and know others without bringing them
// along. Those stand in resources/sheet-table-styles.txt:
//
//   TableStyleLight 2-7                               six styles; in the first one C is the colour 4, then 5 and so on
//   headerRow bold text=C fill=0-15 bottom=thin:C+80  colours of the theme, by 15 percent darker or by 80 lighter
#pragma once

#include <array>

#include "ooxml/sheet/book/Workbook.h"

namespace qox::Sheets {

enum class TableRegion : uint8_t {  // what stands lower lies over what stands higher
  whole_table,
  first_column_stripe,
  second_column_stripe,
  first_row_stripe,
  second_row_stripe,
  first_column,
  last_column,
  header_row,
  total_row,
  first_header_cell,
  last_header_cell,
  first_total_cell,
  last_total_cell,
};
constexpr size_t kTableRegions = 13;

struct TableStyle {
  struct Element {
    std::optional<PartialLook> look;
    uint32_t size = 1;  // of a stripe, in rows or columns
  };
  const Element& operator[](TableRegion region) const { return elements[static_cast<size_t>(region)]; }

  std::array<Element, kTableRegions> elements;
};

// The workbook's own style goes before a usual one of that name. None: there is no such style.
std::optional<TableStyle> FindTableStyle(Workbook& workbook, StringRef name);

}  // namespace qox::Sheets
