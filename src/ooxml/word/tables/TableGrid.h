// A table as a plain grid, in which merged cells are one.
#pragma once

#include "ooxml/word/tables/TableRows.h"

namespace qox::OOXML {

struct GridCell {
  const XML::Node* node;
  uint32_t column, columns;
  uint32_t rows = 1;
  bool goes_on = false;          // it belongs to the one above
  const XML::Node* last = node;  // of those that belong to it
};

struct GridRow {
  const XML::Node* node;
  const XML::Node* exceptions;  // from the table's properties; null: none
  std::vector<GridCell> cells;
  std::vector<DataItem> items;                   // of the data that it is about
  std::vector<const XML::Node*> strays = {};     // paragraphs above it that stand in no cell
  std::vector<const XML::Node*> bookmarks = {};  // above it and between its cells
};

struct TableGrid {
  std::vector<GridRow> rows;
  uint32_t columns = 0;
  std::vector<const XML::Node*> strays = {}, bookmarks = {};  // below the last row
};

TableGrid ReadTableGrid(WordBuild& build, const XML::Node& table);

// The first row, and those behind it that come again on each page
uint32_t CountHeaderRows(const TableGrid& grid);

}  // namespace qox::OOXML
