/*
 * Copies nodes within a tree and counts how often each one was asked for. The first copy has the
 * number 0 and keeps its ids; later ones get fresh ids in CopyAlone. All that lies below a copied
 * node takes the number of that node, so equal ids within one copy stay equal.
 */
#include "ooxml/word/write/NodeCopies.h"

#include "io/schema/office/w.h"
#include "ooxml/word/write/SourceTree.h"

namespace qox::OOXML {

namespace w = XML::w;
using XML::Node;

const Node& NodeCopies::CopyAlone(const Node& parent, const Node& node, uint32_t copy) {
  const Node& made = m_tree.CopyAlone(parent, node);
  if (!copy) return made;
  if (const auto id = FreshIds::Find(node)) m_tree.Set(made, id->attribute, m_ids.Get(id->kind, id->value, copy));
  const XML::Name name = node.GetName();
  if (repeat_note && (name == w::el::footnoteReference || name == w::el::endnoteReference))
    m_tree.Set(made, w::FtnEdnRef::id, repeat_note(node, copy));
  return made;
}

// As deep as a tree may be: see XML::Tree::kMostLevels.
void NodeCopies::CopyInto(const Node& into, const Node& from, uint32_t copy, const Fill& fill) {
  for (const Node* node = from.First(); node; node = node->Next()) {
    const Node& made = CopyAlone(into, *node, copy);
    // `fill` is asked only about nodes that have children. When it says true, these are its own
    // business and aren't copied here.
    if (node->First() && !(fill && fill(*node, made))) CopyInto(made, *node, copy, fill);
  }
}

const Node& NodeCopies::Copy(const Node& parent, const Node& node) { return CopyAround(parent, node, {}); }

const Node& NodeCopies::CopyAround(const Node& parent, const Node& node, const Fill& fill) {
  const uint32_t copy = Count(node);
  const Node& made = CopyAlone(parent, node, copy);
  CopyInto(made, node, copy, fill);
  return made;
}

const Node& NodeCopies::Open(const Node& parent, const Node& node) {
  const uint32_t copy = Count(node);
  const Node& made = CopyAlone(parent, node, copy);
  // The other children are left to the caller, who adds them behind the properties.
  for (const Node* child = node.First(); child; child = child->Next())
    if (IsProperties(*child)) CopyInto(CopyAlone(made, *child, copy), *child, copy, {});
  return made;
}

}  // namespace qox::OOXML
