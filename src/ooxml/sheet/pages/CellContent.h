// Puts the text of a cell into its place on a page, though it may be turned, too long, or cut by the edge of the page.
#pragma once

#include "layout/elements/tables/Table.h"
#include "ooxml/sheet/pages/CellFigures.h"

namespace qox::Sheets {

// Two rectangles, seen from the corner of the table's cell
struct CellRoom {
  Layout::Area cell;  // as large as the cell is in the sheet
  Layout::Area seen;  // the rest is cut
  bool is_cut = true;
};

struct ShownCell {
  const Sheet& sheet;
  CellPlace place;
  const Cell& cell;
  const CellLook& look;
  CellFigures figures = {};

  bool ShowsText() const {
    return !cell.text.empty() && !figures.checkbox && !(figures.effect && figures.effect->hides_value);
  }
};

void PutContent(CellTexts& texts, const ShownCell& shown, const CellRoom& room, Layout::TableCell& into);

}  // namespace qox::Sheets
