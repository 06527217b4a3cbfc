// The rows of a table in their order, also those in content controls. Where the file has one row for several elements
// of its data, there is one for each of these.
#pragma once

#include "ooxml/word/controls/BoundControls.h"

namespace qox::OOXML {

struct TableRowRef {
  const XML::Node* node;
  std::vector<DataItem> items;
};
std::vector<TableRowRef> ListRows(WordBuild& build, const XML::Node& table);

}  // namespace qox::OOXML
