// How tables of old Word files look: what the marks at the ends of rows say.
//
//   definition   number of cells; 16 bits for each edge, one more than cells; then for each cell 20 bytes: 0 bits 0 and
//                1 merged with the left one, 2 to 4 direction, 5 and 6
//                merged with the upper one, 7 and 8 alignment, 9 to 11
//                unit of the width, 12 fits its text, 13 no line breaks;
//                2 width, 4 four borders. Before Word 97 10 bytes
#pragma once

#include "legacy/parts/TableEdges.h"
#include "legacy/word/format/FormatSource.h"

namespace qox::Legacy {

struct OldTableCell {
  uint16_t flags = 0, width = 0;
  Bytes borders{};  // top, left, bottom, right

  bool IsMergedLeft() const noexcept { return flags & 2 && !(flags & 1); }
  int GetMerge() const noexcept { return flags >> 5 & 3; }  // 1 goes on, 3 begins
};

struct OldRow {
  OldRow(const ModifierLists& modifiers, ModifierForm form);

  ModifierLists modifiers;
  std::vector<int> edges;  // of the cells, in twips; one more than these
  std::vector<OldTableCell> cells;
};

// From the first row
void PutTableFormat(XML::Tree& tree, const XML::Node& properties, const FormatSource& source, const OldRow& row);
void PutRowFormat(XML::Tree& tree, const XML::Node& row_node, const FormatSource& source, const OldRow& row,
                  const TableEdges& edges);
void PutCellFormat(XML::Tree& tree, const XML::Node& properties, const FormatSource& source, const OldRow& row,
                   size_t cell, const TableEdges& edges);

}  // namespace qox::Legacy
