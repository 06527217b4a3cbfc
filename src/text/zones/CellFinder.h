// Finds the cells of recognized tables that glyphs stand in.
#pragma once

#include <vector>

#include "text/layout/Blocks.h"
#include "text/zones/Zone.h"

namespace qox::PDF::Text {

class CellFinder {
public:
  explicit CellFinder(const std::vector<Table>& tables);
  // A glyph that fits no cell of its table stands in cell -1 there. Of text that runs up or down, rows are columns.
  CellPlace Find(const Rect& glyph, bool is_sideways);
  std::optional<Rect> GetContent(size_t table) const;  // the box of all glyphs that were found there

private:
  using Content = std::optional<Rect>;  // the box of a cell's glyphs

  int32_t FindCell(const Table& table, const Rect& glyph, std::vector<Content>& contents, bool is_sideways) const;

  const std::vector<Table>& m_tables;
  std::vector<std::vector<Content>> m_contents;
  CellPlace m_last;
};

}  // namespace qox::PDF::Text
