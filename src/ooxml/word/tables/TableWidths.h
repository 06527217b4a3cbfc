// How wide a table and its columns are.
#pragma once

#include "layout/elements/tables/Table.h"
#include "ooxml/word/tables/TableGrid.h"

namespace qox::OOXML {

// Returns what the columns were last shown with, as far as the file tells.
std::vector<Layout::Unit> SetWidths(const WordBuild& build, const XML::Node& node, const TableGrid& grid,
                                    Layout::Table& table);

}  // namespace qox::OOXML
