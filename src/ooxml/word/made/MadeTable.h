// Tables that the data bring along, and cells of others that get new spans.
#pragma once

#include <functional>

#include "io/schema/Tree.h"
#include "layout/elements/tables/Table.h"

namespace qox::OOXML {

// Writes what stands in the cell.
using WriteCell = std::function<void(const Layout::TableCell& cell, const XML::Node& into)>;
void AddTable(XML::Tree& tree, const XML::Node& parent, const Layout::Table& table, const WriteCell& write);

// `goes_on` is for the place of a cell in the rows below its first one.
void SetSpans(XML::Tree& tree, const XML::Node& cell, const Layout::Table::Slot& slot, bool goes_on);

}  // namespace qox::OOXML
