// The table that shows the cells of a page.
#pragma once

#include "layout/elements/tables/Table.h"
#include "ooxml/sheet/grid/Grid.h"
#include "ooxml/sheet/grid/SheetSetup.h"

namespace qox::Sheets {

// Rows or columns that follow each other: the titles that come again, and those of the page
struct PageBand {
  uint32_t first, last;
};

struct PageSource {
  Workbook& workbook;
  const Sheet& sheet;
  const SheetSetup& setup;
  SheetLooks& looks;
  const Grid& grid;
  const MergedCells& merged;
  CellTexts& texts;
};

// Returns how large it is.
Layout::Vec BuildPageTable(const PageSource& source, const std::vector<PageBand>& rows,
                           const std::vector<PageBand>& columns, Layout::Table& table);

// Makes it one that is to be filled: its rows grow with their texts, and end with their last cell that shows something.
void LoosenRows(Layout::Table& table);

}  // namespace qox::Sheets
