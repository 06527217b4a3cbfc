/*
 * Finds which text boxes continue one another. Find goes up to the root of the tree, has Collect
 * build all its chains on first use and then looks up the shape.
 */
#include "ooxml/word/vml/VmlTextLinks.h"

#include <set>

#include "io/schema/office/v.h"
#include "ooxml/shapes/VmlValues.h"

namespace qox::OOXML {

namespace {

namespace v = XML::v;
using XML::Node;

struct LinkedShape {
  const Node* shape;
  StringRef next;
};

StringRef GetNext(const Node& frame) {
  StringRef next = VmlStyle(frame.Get(v::Textbox::style).value_or(StringRef()))["mso-next-textbox"];
  next.ConsumePrefix("#");
  return next;
}

void FindShapes(const Node& node, std::map<StringRef, LinkedShape>& into) {
  for (const Node* child = node.First(); child; child = child->Next()) {
    if (child->GetName() == v::el::textbox)
      for (const auto id : {node.Get(v::Shape::id), node.Get(v::Shape::o_spid)})
        if (id) into.try_emplace(*id, LinkedShape{&node, GetNext(*child)});
    FindShapes(*child, into);
  }
}

}  // namespace

// Word also writes the name of the box itself where there is no next one.
void VmlTextLinks::Collect(const Node& root) {
  std::map<StringRef, LinkedShape> shapes;
  FindShapes(root, shapes);
  std::map<const Node*, const Node*> next;
  std::set<const Node*> later;  // that others lead to
  for (const auto& [id, linked] : shapes) {
    const auto found = shapes.find(linked.next);
    if (found == shapes.end() || found->second.shape == linked.shape) continue;
    next[linked.shape] = found->second.shape;
    later.insert(found->second.shape);
  }
  // This makes an entry even for a tree without links, so it isn't searched again.
  auto& links = m_links[&root];
  for (const auto& [first, second] : next) {
    // Chains start at boxes that no other leads to, so a closed circle gets no links.
    if (later.contains(first)) continue;
    Layout::TextLink link{Layout::Element::MakeSerial(), 0};
    // A leading to B and C gives parts 0, 1 and 2 with one serial. A shape that already has a link
    // ends the chain, which also stops loops.
    for (const Node* shape = first; shape && links.try_emplace(shape, link).second; ++link.part) {
      const auto found = next.find(shape);
      shape = found == next.end() ? nullptr : found->second;
    }
  }
}

Layout::TextLink VmlTextLinks::Find(const Node& shape) {
  const Node* root = &shape;
  while (root->Parent()) root = root->Parent();
  if (!m_links.contains(root)) Collect(*root);
  const auto& links = m_links[root];
  const auto found = links.find(&shape);
  return found == links.end() ? Layout::TextLink() : found->second;
}

}  // namespace qox::OOXML
