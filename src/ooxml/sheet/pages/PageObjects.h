// What lies over the cells of a page: drawings and sparklines.
#pragma once

#include "ooxml/sheet/objects/SheetHost.h"
#include "ooxml/sheet/objects/SheetObjects.h"
#include "ooxml/sheet/objects/Sparklines.h"
#include "ooxml/sheet/pages/PageTable.h"

namespace qox::Sheets {

class PageObjects {
public:
  // All of them must outlive it, and the grid must have room for the objects.
  PageObjects(const SheetObjects& objects, const std::vector<Sparkline>& sparklines, const Grid& grid,
              const MergedCells& merged);

  bool IsSeenIn(const CellRange& cells) const;

  // Behind the table of the page, which has this size. Of what lies partly on other rows and columns, the rest is cut.
  void Draw(const SheetHost& host, const std::vector<PageBand>& rows, const std::vector<PageBand>& columns,
            Layout::Vec size, bool right_to_left, Layout::ContentNode& into) const;
  // In a table that is to be filled with more rows: each stands behind its last row, and moves with that.
  void PutBehindRows(const SheetHost& host, const CellRange& cells, bool right_to_left, Layout::Table& table) const;

private:
  struct Item {
    SheetArea area;
    const SheetObject* object;  // or
    const Sparkline* sparkline;
  };

  SheetArea FindArea(const CellRange& cells) const;
  static void DrawItem(const Item& item, const SheetArea& seen, int64_t top, bool right_to_left, const SheetHost& host,
                       Layout::Canvas& into);

  const Grid& m_grid;
  std::vector<Item> m_items;  // the lowest one first
};

}  // namespace qox::Sheets
