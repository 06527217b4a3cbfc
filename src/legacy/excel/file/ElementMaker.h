// Makes the elements of a part one after the other, in a tree that is emptied when it has many of them: a tree for each
// would take longer than its content.
//
//   ElementMaker maker({x::el::sst});
//   for (...) take(FillIn(maker.GetTree(), maker.Add(x::el::si)));
#pragma once

#include "io/schema/Tree.h"

namespace qox::Legacy {

class ElementMaker {
public:
  explicit ElementMaker(std::vector<XML::Name> parents) : m_parents(std::move(parents)) { Begin(); }

  XML::Tree& GetTree() noexcept { return m_tree; }
  // Nodes that were added earlier may go. `size` says how many nodes the element holds, more or less.
  const XML::Node& Add(XML::Name name, size_t size) {
    constexpr size_t kMostNodes = 4000;
    if (m_size > kMostNodes) {
      m_tree.Clear();
      Begin();
    }
    m_size += size;
    return m_tree.Insert(*m_parent, name);
  }

private:
  void Begin() {
    m_size = 0;
    m_parent = &m_tree.Root();
    for (const XML::Name name : m_parents) m_parent = &m_tree.Insert(*m_parent, name);
  }

  const std::vector<XML::Name> m_parents;
  XML::Tree m_tree;
  const XML::Node* m_parent = nullptr;
  size_t m_size = 0;
};

}  // namespace qox::Legacy
