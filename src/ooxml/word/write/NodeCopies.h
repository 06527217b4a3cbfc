// Copies nodes of a part to other places in its tree. What is copied once more gets ids of its own.
#pragma once

#include <functional>
#include <unordered_map>

#include "ooxml/word/write/FreshIds.h"

namespace qox::OOXML {

class NodeCopies {
public:
  NodeCopies(opc::Part& part, FreshIds& ids) : m_tree(part.Edit()), m_ids(ids) {}

  XML::Tree& GetTree() { return m_tree; }

  // Behind all that the parent has
  const XML::Node& Copy(const XML::Node& parent, const XML::Node& node);  // with all that it holds
  const XML::Node& Open(const XML::Node& parent, const XML::Node& node);  // with its properties only

  // The same, but `fill` may take over nodes, whose copies are empty then: it says so.
  using Fill = std::function<bool(const XML::Node& node, const XML::Node& copy)>;
  const XML::Node& CopyAround(const XML::Node& parent, const XML::Node& node, const Fill& fill);

  // Is told of each reference to a note that is copied once more, and gives the id of a new one.
  std::function<int32_t(const XML::Node& reference, uint32_t copy)> repeat_note;

  uint32_t Count(const XML::Node& node) { return m_counts[&node]++; }  // how often it was asked for this one
  const XML::Node& CopyAlone(const XML::Node& parent, const XML::Node& node, uint32_t copy);

private:
  void CopyInto(const XML::Node& into, const XML::Node& from, uint32_t copy, const Fill& fill);

  XML::Tree& m_tree;
  FreshIds& m_ids;
  std::unordered_map<const XML::Node*, uint32_t> m_counts;
};

}  // namespace qox::OOXML
