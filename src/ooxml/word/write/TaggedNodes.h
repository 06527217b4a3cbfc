// Which nodes of a part hold text with tags. All others stay as they are.
#pragma once

#include <functional>
#include <unordered_set>

#include "io/schema/Node.h"
#include "layout/template/TemplateFill.h"

namespace qox::OOXML {

class TaggedNodes {
public:
  // `leads_to_tags` says it of nodes that stand for text elsewhere, such as references to notes.
  using LeadsToTags = std::function<bool(const XML::Node&)>;
  TaggedNodes(const XML::Node& root, const Layout::TemplateOptions& tags, const LeadsToTags& leads_to_tags = {});

  bool IsEmpty() const { return m_nodes.empty(); }
  // Is it a paragraph whose own text has a delimiter, or does it hold one?
  bool Contains(const XML::Node& node) const { return m_nodes.contains(&node); }

private:
  std::unordered_set<const XML::Node*> m_nodes;
};

}  // namespace qox::OOXML
