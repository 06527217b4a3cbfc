// Which rows and columns of a sheet each of its pages shows.
#pragma once

#include <functional>

#include "ooxml/sheet/grid/Grid.h"
#include "ooxml/sheet/grid/SheetSetup.h"

namespace qox::Sheets {

// Sheets as large as their cells are cut into parts when they are higher than the first length.
constexpr Layout::Unit kHighestSheet = 144 * 2880, kPartOfSheet = 48 * 2880;

struct PageCuts {
  std::vector<CellRange> pages;  // in their order, without the titles that come again
  double scale = 1;
};

// Without paper a page is as large as its cells, and only what no viewer would show is cut.
PageCuts CutPages(const Grid& grid, const SheetSetup& setup, bool has_paper, bool cuts_large_sheets);

}  // namespace qox::Sheets
