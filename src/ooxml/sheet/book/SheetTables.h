// The tables of a sheet and its pivot tables: where they are. How they look: tables/TableLooks.h.
#pragma once

#include "base/sys/RunInfo.h"
#include "io/opc/OfficePackage.h"
#include "ooxml/sheet/cells/CellPlace.h"

namespace qox::Sheets {

struct SheetTable {
  std::string name;
  CellRange range;  // with its header and totals
  uint32_t header_rows = 1, total_rows = 0;
  std::vector<std::string> columns;  // their names; none of pivot tables
  const XML::Node* root;             // x:table or x:pivotTableDefinition
  bool is_pivot = false;
};

// Those that can't be read are left out, with a warning.
std::vector<SheetTable> ReadTables(const opc::Part& sheet, RunInfo& info);

}  // namespace qox::Sheets
