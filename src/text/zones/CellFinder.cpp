/*
 * Assigns glyphs one by one to a table and a cell in it, and keeps for each cell the box around
 * the glyphs it has received. Find tries the cell of the previous glyph first, then the tables,
 * then the cells of the table it found. The collected boxes decide later glyphs that stand on a
 * border, so the result depends on the order of the calls. The tables are held by reference and
 * must outlive the finder unchanged.
 */
#include "text/zones/CellFinder.h"

#include <algorithm>

namespace qox::PDF::Text {
namespace {

// Whether more than this part of the glyph lies in the area, in both directions
bool HasPart(const Rect& area, const Rect& glyph, double part) noexcept {
  Rect both;
  return both.IntersectRect(area, glyph) && both.x2 - both.x1 > part * (glyph.x2 - glyph.x1) &&
         both.y2 - both.y1 > part * (glyph.y2 - glyph.y1);
}

double SharedArea(const Rect& a, const Rect& b) noexcept {
  Rect both;
  return both.IntersectRect(a, b) ? (both.x2 - both.x1) * (both.y2 - both.y1) : 0;
}

bool StandInOneRow(const Rect& a, const Rect& b, bool is_sideways) noexcept {
  return is_sideways ? a.x1 < b.x2 && b.x1 < a.x2 : a.y1 < b.y2 && b.y1 < a.y2;
}

}  // namespace

CellFinder::CellFinder(const std::vector<Table>& tables) : m_tables(tables) {
  for (const Table& table : tables) m_contents.emplace_back(table.cells.size());
}

CellPlace CellFinder::Find(const Rect& glyph, bool is_sideways) {
  if (m_last.cell >= 0 && m_tables[m_last.table].cells[m_last.cell].box.ContainsRect(glyph)) {
    Extend(m_contents[m_last.table][m_last.cell], glyph);
    return m_last;
  }
  const auto table =
      std::find_if(m_tables.begin(), m_tables.end(), [&glyph](const Table& t) { return HasPart(t.box, glyph, 0.51); });
  // A glyph outside of all tables also clears the remembered place, so the next one starts with a
  // full search.
  if (table == m_tables.end()) return m_last = {};
  const int32_t number = static_cast<int32_t>(table - m_tables.begin());
  std::vector<Content>& contents = m_contents[number];
  m_last = {number, FindCell(*table, glyph, contents, is_sideways)};
  if (m_last.cell >= 0) Extend(contents[m_last.cell], glyph);
  return m_last;
}

std::optional<Rect> CellFinder::GetContent(size_t table) const {
  Content all;
  for (const Content& cell : m_contents[table]) {
    if (cell) Extend(all, *cell);
  }
  return all;
}

// A glyph on the border of two cells goes with the glyphs that are there already.
int32_t CellFinder::FindCell(const Table& table, const Rect& glyph, std::vector<Content>& contents,
                             bool is_sideways) const {
  // A glyph that sticks out of the table needs a cell with over 60% of it in both directions, or
  // gets -1. One wholly inside falls back to the cell that shares the most area.
  const bool is_inside = table.box.ContainsRect(glyph);
  int32_t best = -1, second = -1;
  double best_area = 0, second_area = 0;
  for (size_t i = 0; i < table.cells.size(); ++i) {
    const Rect& box = table.cells[i].box;
    if (is_inside ? box.ContainsRect(glyph) : HasPart(box, glyph, 0.6)) return static_cast<int32_t>(i);
    const double area = is_inside ? SharedArea(box, glyph) : 0;
    if (area > best_area) {
      second = std::exchange(best, static_cast<int32_t>(i));
      second_area = std::exchange(best_area, area);
    } else if (area > second_area) {
      second = static_cast<int32_t>(i);
      second_area = area;
    }
  }
  // The runner-up wins only while the best cell is empty and its own glyphs stand in the row of
  // this one. With shared areas of 6 and 3 it is considered, with 6 and 1 it isn't. A runner-up
  // implies a best cell, so the index is valid here.
  if (second < 0 || second_area <= 0.25 * best_area || contents[best]) return best;
  const bool is_row_of_glyph = contents[second] && StandInOneRow(*contents[second], glyph, is_sideways);
  return is_row_of_glyph ? second : best;
}

}  // namespace qox::PDF::Text
