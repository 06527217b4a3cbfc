#include "ooxml/word/write/OpenWrappers.h"

#include <algorithm>

#include "io/schema/office/w.h"
#include "io/schema/office/w15.h"

namespace qox::OOXML {

namespace w = XML::w;
using XML::Node;

// A loop that begins inside of a wrapper stays in it. One that comes back to its first node repeats the wrapper, too.
const Node& OpenWrappers::Open(const SourceTree::Place& place) {
  std::vector<const Node*> around;
  for (const Node* node = place.first->Parent(); node && IsWrapper(*node); node = node->Parent())
    around.push_back(node);
  std::ranges::reverse(around);
  const auto stays = [&](const Node& wrapper) {
    const auto first = m_source.orders.find(&wrapper);
    return place.order > m_last || first == m_source.orders.end() || place.order > first->second;
  };
  size_t kept = 0;
  while (kept < std::min(m_open.size(), around.size()) && m_open[kept].node == around[kept] && stays(*around[kept]))
    ++kept;
  m_open.resize(kept);
  for (; kept < around.size(); ++kept) {
    const Node& parent = m_open.empty() ? m_into : *m_open.back().copy;
    m_open.push_back({around[kept], &m_copies.Open(parent, *around[kept])});
    DropBinding(m_open.back());
  }
  m_last = place.order;
  return m_open.empty() ? m_into : *m_open.back().copy;
}

const Node& OpenWrappers::OpenAround(const SourceTree::Place& place) {
  const Node& run = *place.first->Parent();
  return Open({&run, &run, place.order});
}

// Word fills controls with the data that they are bound to, each time when it opens a file: the tag would come back.
void OpenWrappers::DropBinding(const Wrapper& wrapper) {
  if (!m_source.changed.contains(wrapper.node)) return;
  const auto find = [](const Node* parent, XML::Name name) {  // readers pass over what describes a wrapper
    const Node* child = parent ? parent->First() : nullptr;
    while (child && child->GetName() != name) child = child->Next();
    return child;
  };
  const Node* properties = find(wrapper.copy, w::el::sdtPr);
  for (const XML::Name name : {w::el::dataBinding, XML::w15::el::dataBinding})
    if (const Node* binding = find(properties, name)) m_copies.GetTree().Remove(*binding);
}

}  // namespace qox::OOXML
