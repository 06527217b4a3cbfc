// An element or a text in the tree of an XML part. Names and classes are those of the schemas: with the headers that
// are made from these, a reader says
//
//   if (const auto* margins = section.Child(w::el::pgMar)) top = margins->Get(w::PageMar::top);
//
// Nodes never move, have no destructor, and live as long as their tree, as do the texts that they return.
#pragma once

#include "io/schema/Value.h"

namespace qox::XML {

class Node {
public:
  Name GetName() const { return m_name; }
  uint16_t Type() const { return m_type; }  // w::P::kType; Schema::kText for a text between elements

  const Node* Parent() const { return At(m_parent); }
  const Node* First() const { return m_last ? At(m_last)->At(At(m_last)->m_next) : nullptr; }
  const Node* Next() const { return !m_parent || Parent()->At(Parent()->m_last) == this ? nullptr : At(m_next); }
  const Node* Child(Name name) const;  // the first one, as Walk sees them
  // Of mc:AlternateContent: the branch that Walk doesn't show, for readers whose first choice failed.
  const Node* OtherBranch() const;

  StringRef Text() const;                          // of an element that holds nothing else, or of a text
  std::optional<StringRef> Find(Name name) const;  // an attribute as it is written; absent is not empty
  template <class T>
  std::optional<T> Get(Attribute<T> attribute) const {
    std::optional<StringRef> text = Find(attribute.name);
    return text ? ParseValue<T>(*text, attribute.form) : std::nullopt;
  }

private:
  friend class Tree;
  friend class TreeBuilder;
  friend class TreeWriter;
  friend class TreeMemory;
  friend struct Walk;

  // An attribute, or the text of an element, which has no name. Up to 5 bytes lie here, longer texts elsewhere: the
  // length in 32 bits, then the bytes.
  struct Value {
    static constexpr uint8_t kFar = 0xFF;
    Name name;
    uint8_t length;
    char text[5];
    StringRef Get() const;
  };
  enum Flag : uint8_t { kOpened = 1, kSkipped = 2 };  // Walk shows what it holds in its place, or passes over it

  // Links count steps of 8 bytes from the node that has them; 0: none. A node that links to itself says so with kSelf.
  static constexpr int32_t kSelf = INT32_MIN;
  const Node* At(int32_t link) const {
    return !link ? nullptr : link == kSelf ? this : reinterpret_cast<const Node*>(Address() + int64_t{link} * 8);
  }
  const char* Address() const { return reinterpret_cast<const char*>(this); }
  const Value* Values() const { return reinterpret_cast<const Value*>(Address() + int64_t{m_values} * 8); }

  uint16_t m_type;
  Name m_name;
  uint16_t m_value_count;
  uint8_t m_flags;
  uint8_t m_unused;
  int32_t m_parent;
  int32_t m_next;  // the last child leads to the first
  int32_t m_last;  // child
  int32_t m_values;
};
static_assert(sizeof(Node) == 24);

// The element at the end of a path of names; null when one is missing, or when there is nothing to begin with.
template <class... Names>
const Node* Descend(const Node* node, Names... path) {
  ((node = node ? node->Child(path) : nullptr), ...);
  return node;
}

// The children of a node as if no wrapper stood around them: marked texts, content controls and the branch of
// mc:AlternateContent that suits us are opened, other branches and what only describes a wrapper are passed over.
struct Walk {
  explicit Walk(const Node& parent) : m_parent(&parent), m_next(parent.First()) {}
  const Node* Next();

private:
  const Node* After(const Node* node) const;
  const Node* m_parent;
  const Node* m_next;
};

}  // namespace qox::XML
