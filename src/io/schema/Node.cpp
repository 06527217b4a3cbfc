/*
 * Reads the nodes of a tree in place, through links relative to the address of whatever holds
 * them. Walk gives the children of a node with wrappers opened and other branches passed over;
 * Child is built on it, while OtherBranch looks at what Walk hides.
 */
#include "io/schema/Node.h"

#include <cstring>

#include "io/schema/Schema.h"
#include "io/schema/office/mc.h"

namespace qox::XML {

// The link counts from this Value, so a Value copied to another address would lose its long text.
StringRef Node::Value::Get() const {
  if (length != kFar) return {text, length};
  int32_t link;
  std::memcpy(&link, text + 1, sizeof link);
  const char* far = reinterpret_cast<const char*>(this) + int64_t{link} * 8;
  uint32_t size;
  std::memcpy(&size, far, sizeof size);
  return {far + sizeof size, size};
}

std::optional<StringRef> Node::Find(Name name) const {
  for (const Value *value = Values(), *end = value + m_value_count; value != end; ++value) {
    if (value->name == name) return value->Get();
  }
  return std::nullopt;
}

StringRef Node::Text() const { return Find(Name{}).value_or(StringRef()); }

const Node* Node::Child(Name name) const {
  Walk walk(*this);
  const Node* child = walk.Next();
  while (child && child->m_name != name) child = walk.Next();
  return child;
}

const Node* Node::OtherBranch() const {
  if (m_type != mc::AlternateContent::kType) return nullptr;
  const Node* branch = First();
  while (branch && !(branch->m_flags & kSkipped)) branch = branch->Next();
  return branch;
}

// At the end of an opened wrapper the walk climbs back out and goes on behind it, but never above
// the node it began with.
const Node* Walk::After(const Node* node) const {
  while (node && !node->Next()) {
    node = node->Parent();
    if (node == m_parent) return nullptr;
  }
  return node ? node->Next() : nullptr;
}

const Node* Walk::Next() {
  while (m_next) {
    const Node* node = m_next;
    const bool opened = node->m_flags & Node::kOpened;
    // An opened node is replaced by its children; an empty one simply vanishes.
    m_next = opened && node->First() ? node->First() : After(node);
    if (!opened && !(node->m_flags & Node::kSkipped)) return node;
  }
  return nullptr;
}

}  // namespace qox::XML
