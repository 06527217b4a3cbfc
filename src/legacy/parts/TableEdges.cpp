/*
 * Collects the edges of all rows and derives from them the common grid, the number of columns a
 * cell spans and their widths.
 */
#include "legacy/parts/TableEdges.h"

#include <algorithm>

namespace qox::Legacy {

namespace w = XML::w;
namespace el = XML::w::el;

void TableEdges::Finish() {
  std::ranges::sort(m_edges);
  m_edges.erase(std::unique(m_edges.begin(), m_edges.end()), m_edges.end());
}

// Needs the sorted list that Finish leaves. With edges 0, 100, 250 and 400, from 100 to 400 are
// two columns; a position between edges counts as the next edge.
size_t TableEdges::Count(int from, int to) const noexcept {
  const auto first = std::ranges::lower_bound(m_edges, from), last = std::ranges::lower_bound(m_edges, to);
  return last > first ? static_cast<size_t>(last - first) : 0;
}

void TableEdges::Write(XML::Tree& tree, const XML::Node& table) const {
  const XML::Node& grid = tree.Insert(table, el::tblGrid);
  // Each column is the distance of two neighbours, 100, 150 and 150 in that example; fewer than
  // two edges leave the grid empty.
  for (size_t i = 1; i < m_edges.size(); ++i)
    SetNumber(tree, tree.Insert(grid, el::gridCol), w::TblGridCol::w.name, m_edges[i] - m_edges[i - 1]);
}

}  // namespace qox::Legacy
