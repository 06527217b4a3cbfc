// The columns of a table whose rows have edges of their own: one between each two edges that any row has.
#pragma once

#include <vector>

#include "legacy/parts/WordNodes.h"

namespace qox::Legacy {

class TableEdges {
public:
  void Add(int edge) { m_edges.push_back(edge); }
  void Add(const std::vector<int>& edges) { m_edges.insert(m_edges.end(), edges.begin(), edges.end()); }
  void Finish();  // before the questions
  int GetFirst() const noexcept { return m_edges.empty() ? 0 : m_edges.front(); }
  size_t Count(int from, int to) const noexcept;  // of columns between two edges
  size_t CountBefore(int edge) const noexcept { return Count(GetFirst(), edge); }
  size_t CountBehind(int edge) const noexcept { return m_edges.empty() ? 0 : Count(edge, m_edges.back()); }
  void Write(XML::Tree& tree, const XML::Node& table) const;  // w:tblGrid

private:
  std::vector<int> m_edges;
};

}  // namespace qox::Legacy
