// The cell of a tiling pattern. It is written in a space of its own, in which it is as large as on the page, so that as
// many digits do.
#pragma once

#include <optional>
#include <string>

#include "base/values/Rect.h"
#include "pdf/content/GState.h"

namespace qox::PDF {

struct TileCell {
  Matrix2D to_page;      // from the cell's space
  Rect box;              // what shows of the content
  Rect step;             // the place of a tile, from the same corner on
  double columns, rows;  // of tiles that the box covers, its own among them
  std::string key;       // the same for cells that look alike
};

// Of the pattern that the state fills or strokes with; `to_page` leads from the pattern's own space. None when the
// pattern has no size.
std::optional<TileCell> GetTileCell(const GState& state, bool fill, const Matrix2D& to_page);

}  // namespace qox::PDF
