// Which objects refer to which, by number. The order of a linearized file follows these references from every page,
// which would take too long in the objects themselves.
//
// An object that is missing, null or can't be read is not part of it: the file has null in its place.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "sdf/objects/Objects.h"

namespace qox::SDF {

class PageAttributes;

class ObjectGraph {
public:
  ObjectGraph(Document& doc, const PageAttributes& attributes, const std::vector<Indirect*>& pages);

  Indirect& GetObject(uint32_t number) const noexcept { return *m_objects[number]; }
  size_t GetSize() const noexcept { return m_nodes.size(); }
  bool IsPresent(uint32_t number) const noexcept { return m_nodes[number].flags & e_present; }
  bool IsPage(uint32_t number) const noexcept { return m_nodes[number].flags & e_page; }
  // An image or an embedded font.
  bool IsHeavy(uint32_t number) const noexcept { return m_nodes[number].flags & e_heavy; }
  bool IsPackable(uint32_t number) const noexcept { return m_nodes[number].flags & e_packable; }

  // Of a page: what is drawn first comes first; the page tree and the thumbnail are left out.
  std::span<const uint32_t> ReferencesOf(uint32_t number) const noexcept;
  std::vector<uint32_t> ReferencesIn(Obj& value) const;

  // All that these lead to, each once and before what it refers to itself. Pages are not entered.
  template <class Action>
  void Walk(std::span<const uint32_t> start, Action&& action) {
    ++m_round;
    m_waiting.assign(start.rbegin(), start.rend());
    while (!m_waiting.empty()) {
      const uint32_t number = m_waiting.back();
      m_waiting.pop_back();
      Node& node = m_nodes[number];
      if (node.round == m_round || (node.flags & (e_present | e_page)) != e_present) continue;
      node.round = m_round;
      action(number);
      const auto references = ReferencesOf(number);
      m_waiting.insert(m_waiting.end(), references.rbegin(), references.rend());
    }
  }

private:
  enum Flag : uint8_t { e_seen = 1, e_present = 2, e_page = 4, e_heavy = 8, e_packable = 16 };
  struct Node {
    uint32_t first = 0, count = 0;  // references
    uint32_t round = 0;             // the last walk that came by
    uint8_t flags = 0;
  };
  void Read(uint32_t number, const PageAttributes& attributes);

  std::vector<Indirect*> m_objects;
  std::vector<Node> m_nodes;
  std::vector<uint32_t> m_references;
  std::vector<uint32_t> m_waiting;
  uint32_t m_round = 0;
};

}  // namespace qox::SDF
