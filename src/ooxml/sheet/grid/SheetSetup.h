// How a sheet is to be printed.
#pragma once

#include "layout/values/Units.h"
#include "ooxml/sheet/book/Workbook.h"

namespace qox::Sheets {

struct SheetSetup {
  Layout::Sides<Layout::Unit> margins;
  Layout::Unit header_distance = 0, footer_distance = 0;  // from the edges of the paper
  Layout::Vec paper;
  bool fits_pages = false;                    // the scale is chosen so that there are at most so many
  uint32_t pages_across = 1, pages_down = 1;  // 0: any number
  uint32_t scale = 100;                       // percent
  bool goes_across_first = false;             // and then down
  bool is_centered_across = false, is_centered_down = false;
  bool has_headings = false;  // the letters of columns and the numbers of rows
  bool has_gridlines = false;
  std::vector<uint32_t> row_breaks, column_breaks;  // a page begins with each of these
  std::optional<CellRange> area;                    // that is printed; none: all
  CellRange titles;                                 // rows and columns that come again on each page; 0: none
};

SheetSetup ReadSheetSetup(Workbook& workbook, const Worksheet& sheet);

}  // namespace qox::Sheets
