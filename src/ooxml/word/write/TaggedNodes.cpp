/*
 * Walks a tree of nodes once, without recursion, and collects the paragraphs whose text holds
 * either mark of a tag, the nodes that the caller's test picks, and everything around them.
 */
#include "ooxml/word/write/TaggedNodes.h"

#include <vector>

#include "io/schema/office/w.h"
#include "ooxml/word/write/SourceText.h"

namespace qox::OOXML {

namespace w = XML::w;
using XML::Node;

TaggedNodes::TaggedNodes(const Node& root, const Layout::TemplateOptions& tags, const LeadsToTags& leads_to_tags) {
  // A stack, as a text box puts paragraphs inside a paragraph; gathering the whole text finds
  // marks split between runs.
  std::vector<std::string> texts(1);  // of the paragraphs that we are in
  const auto has_tag = [&](const std::string& text) {
    return text.find(tags.left) != text.npos || text.find(tags.right) != text.npos;
  };
  const auto add = [&](const Node& node) {
    // Stops at the first node already in the set, whose parents went in with it.
    for (const Node* outer = &node; outer && m_nodes.insert(outer).second;) outer = outer->Parent();
  };
  const auto leave = [&](const Node& node) {
    if (leads_to_tags && leads_to_tags(node)) add(node);
    if (node.GetName() != w::el::p) return;
    if (has_tag(texts.back())) add(node);
    texts.pop_back();
  };
  for (const Node* node = &root; node;) {
    if (node->GetName() == w::el::p) texts.emplace_back();
    if (const auto characters = GetCharacters(*node)) texts.back() += characters->View();
    if (node->First()) {
      node = node->First();
      continue;
    }
    while (node != &root && !node->Next()) {
      leave(*node);
      node = node->Parent();
    }
    leave(*node);
    node = node == &root ? nullptr : node->Next();
  }
}

}  // namespace qox::OOXML
