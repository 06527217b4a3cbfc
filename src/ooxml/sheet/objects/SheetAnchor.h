// Where an object lies on a sheet: between two corners in cells, at one with a size of its own, or anywhere.
#pragma once

#include "io/schema/Node.h"
#include "ooxml/drawing/objects/FlowShapeProperties.h"
#include "ooxml/sheet/grid/Grid.h"

namespace qox::Sheets {

struct SheetArea {  // seen from the corner of the first cell; sheets may be higher than a page can be
  int64_t x = 0, y = 0, width = 0, height = 0;

  bool Crosses(const SheetArea& other) const {  // lines have no width, or no height
    return x < other.x + other.width && other.x < x + std::max<int64_t>(width, 1) && y < other.y + other.height &&
           other.y < y + std::max<int64_t>(height, 1);
  }
};

struct CellCorner {
  CellPlace cell;                // from 1
  XML::Emu right = 0, down = 0;  // from its own corner, and never beyond the cell
};

struct SheetAnchor {
  std::optional<CellCorner> from, to;
  OOXML::EmuPair place, size;  // where the corners are missing

  bool IsOnSheet() const;
  CellPlace GetEnd() const;  // the last cell that it names
  // Files that come from older ones count offsets in 1/1024 of a column.
  SheetArea Find(const Grid& grid, bool has_old_offsets) const;
};

SheetAnchor ReadAnchor(const XML::Node& anchor);  // of xdr:twoCellAnchor and its kin, or x:anchor

}  // namespace qox::Sheets
