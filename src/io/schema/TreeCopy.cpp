// Copies elements within a tree and between trees, whose own names have other numbers and prefixes in each.
#include <algorithm>

#include "io/schema/Schema.h"
#include "io/schema/Tree.h"
#include "io/schema/TreeMemory.h"
#include "io/schema/office/mc.h"

namespace qox::XML {

// The copy gets its place when it is whole, so that an element can be copied into itself.
const Node& Tree::Copy(const Node& parent, const Tree& from, const Node& element) {
  Node& copy = CopyUnplaced(parent, from, element);
  // The walk below ends with a step up from the copy itself, which needs this link although the
  // parent doesn't list the copy yet.
  copy.m_parent = TreeMemory::Link(copy, parent);
  Node* into = &copy;
  // Walks without recursion: `node` is copied next, `above` is its parent in the source, and
  // `into` is the copy of `above`. For children a, which holds b, and c, it copies a and b, climbs
  // twice, then copies c.
  for (const Node *node = element.First(), *above = &element; above;) {
    if (!node) {  // all of `above` is copied
      // The siblings of `element` itself don't belong to the copy, so its next link isn't
      // followed.
      node = above == &element ? nullptr : above->Next();
      above = above == &element ? nullptr : above->Parent();
      into = const_cast<Node*>(into->Parent());
      continue;
    }
    Node& child = CopyUnplaced(*into, from, *node);
    Append(*into, child);
    above = node;
    into = &child;
    node = node->First();
  }
  Place(const_cast<Node&>(parent), copy);
  return copy;
}

const Node& Tree::CopyAlone(const Node& parent, const Node& from) {
  Node& copy = CopyUnplaced(parent, *this, from);
  Append(const_cast<Node&>(parent), copy);
  return copy;
}

Node& Tree::CopyUnplaced(const Node& parent, const Tree& from, const Node& source) {
  Node& copy = m_memory->AddNode();
  copy.m_name = Translate(from, source.m_name);
  // The class is looked up anew, as the same name can have another class under another parent.
  // Text has no name to look up and keeps its type.
  copy.m_type = source.m_type == Schema::kText ? source.m_type : Schema::FindClass(parent, copy.m_name);
  copy.m_flags = source.m_flags;
  if (!source.m_value_count) return copy;
  Node::Value* values = m_memory->AddValues(source.m_value_count);
  copy.m_values = TreeMemory::Link(&copy, values);
  copy.m_value_count = source.m_value_count;
  for (uint16_t i = 0; i < source.m_value_count; ++i) {
    const Node::Value& value = source.Values()[i];
    values[i].name = Translate(from, value.name);
    // This value holds prefixes, and these may mean something else in this tree.
    if (value.name == mc::Choice::Requires.name && source.m_type == mc::Choice::kType)
      m_memory->SetText(values[i], TranslatePrefixes(from, value.Get()));
    else
      m_memory->SetText(values[i], value.Get());
  }
  return copy;
}

Name Tree::Translate(const Tree& from, Name name) {
  // Names that schemas list have the same number in all trees.
  if (&from == this || static_cast<uint16_t>(name) < Schema::CountNames()) return name;
  const uint16_t space = from.SpaceOf(name);
  // The namespace is a listed one and only the local name isn't, so the name alone is added.
  if (space < Schema::CountNamespaces()) return AddName(space, from.LocalName(name));
  const uint16_t own = AddSpace(from.SpaceUri(space), from.m_spaces[space - Schema::CountNamespaces()].prefix);
  const auto has = [](const std::vector<uint16_t>& spaces, uint16_t one) {
    return std::find(spaces.begin(), spaces.end(), one) != spaces.end();
  };
  // What could be ignored in the other tree can be ignored here too; each namespace is added once.
  if (has(from.m_ignorable, space) && !has(m_ignorable, own)) m_ignorable.push_back(own);
  return AddName(own, from.LocalName(name));
}

// "wps my": prefixes as values name them. Those that mean something else here get a new one.
std::string Tree::TranslatePrefixes(const Tree& from, StringRef prefixes) {
  if (&from == this) return prefixes.ToStdString();
  std::string translated;
  for (StringRef prefix : prefixes.Split(' ')) {
    const auto declared = from.m_prefixes.find(prefix.View());
    std::string own = prefix.ToStdString();
    // A prefix that the other tree doesn't declare is taken over as it is.
    if (declared != from.m_prefixes.end()) {
      // If "my" already stands for another namespace here, "my_" is tried, then "my__", until one
      // is free or already stands for this namespace.
      const uint16_t space = AddSpace(from.SpaceUri(declared->second), prefix);
      while (m_prefixes.try_emplace(own, space).first->second != space) own += '_';
    }
    translated += (translated.empty() ? "" : " ") + own;
  }
  return translated;
}

}  // namespace qox::XML
