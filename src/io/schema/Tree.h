// An XML part of an office file as a tree of nodes. Whatever the file holds stays and is written back: elements and
// attributes that no schema lists, too. Only comments, processing instructions and blanks between elements go.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "io/schema/Node.h"
#include "io/streams/FilterRW.h"

namespace qox::XML {

class TreeMemory;

class Tree {
public:
  Tree();
  // Malformed XML and a document type raise an error. What lies more than kMostLevels deep is left out, as readers call
  // themselves once a level, on any thread's stack.
  explicit Tree(Filters::FilterReader& source);
  Tree(Tree&&) noexcept;
  ~Tree();

  static constexpr size_t kMostLevels = 1000;
  bool IsWhole() const { return m_is_whole; }  // else something was left out

  using Take = std::function<void(const Node&)>;
  // Hands on each whole element of this name, then its nodes go: rows by the million. Returns all else. What lies too
  // deep is an error.
  static Tree ReadEach(Filters::FilterReader& source, Name each, const Take& take);

  const Node& Root() const { return *m_root; }  // holds the part's first element

  // Names that no schema lists have numbers of their own in each tree.
  StringRef LocalName(Name name) const;
  StringRef Uri(Name name) const;
  // The attribute with this name in any namespace
  std::optional<StringRef> FindAttribute(const Node& node, StringRef local_name) const;

  // Nodes are changed through their tree. A new one stands where the schema wants it, the last of its position.
  const Node& Insert(const Node& parent, Name name);
  const Node& Put(const Node& parent, Name name);  // as Insert, in place of the children of that name
  // The same with a copy of an element of any tree, and of all that it holds.
  const Node& Copy(const Node& parent, const Tree& from, const Node& element);
  // A copy of a node of this tree without what it holds, behind the last child, wherever the schema wants it.
  const Node& CopyAlone(const Node& parent, const Node& from);
  template <class T>
  void Set(const Node& node, Attribute<T> attribute, std::type_identity_t<T> value) {
    SetValue(node, attribute.name, FormatValue<T>(value, attribute.form));
  }
  void SetText(const Node& node, StringRef text) { SetValue(node, Name{}, text); }
  void Unset(const Node& node, Name attribute);
  void Remove(const Node& node) { RemoveSiblings(node, node); }  // from its parent
  void Clear();  // empties the tree for what comes next, in the same memory
  // Removes all nodes from the first to the last, in the order of the document. Elements that hold the last one stay.
  void RemoveRange(const Node& first, const Node& last);

  // Elements that are made while they are written, behind what the first `parent` holds. As they belong to other trees,
  // they may have only names that schemas list. `make` is asked twice, first for the namespaces.
  struct MadeElements {
    Name parent;
    std::function<void(const Take&)> make;
  };
  void Write(Filters::FilterWriter& out, const MadeElements* more = nullptr) const;

private:
  friend class TreeBuilder;
  friend class TreeWriter;
  struct Space {  // a namespace that no schema lists
    std::string uri, prefix;
  };
  struct LocalNameRow {
    std::string text;
    uint16_t space;
  };

  void SetValue(const Node& node, Name name, StringRef text);
  void Append(Node& parent, Node& child);
  void RemoveSiblings(const Node& first, const Node& last);
  void LinkAfter(Node& parent, const Node* previous, Node& child);
  void Place(Node& parent, Node& child);
  Node& CopyUnplaced(const Node& parent, const Tree& from, const Node& source);
  Name Translate(const Tree& from, Name name);
  std::string TranslatePrefixes(const Tree& from, StringRef prefixes);
  uint16_t AddSpace(StringRef uri, StringRef prefix);
  Name AddName(uint16_t space, StringRef local);
  uint16_t SpaceOf(Name name) const;
  StringRef SpaceUri(uint16_t space) const;

  std::unique_ptr<TreeMemory> m_memory;
  Node* m_root;
  bool m_is_whole = true;
  const Node* m_placed = nullptr;  // the last that was inserted
  std::vector<Space> m_spaces;
  std::vector<LocalNameRow> m_names;
  std::map<std::pair<uint16_t, std::string>, Name, std::less<>> m_name_index;
  std::map<std::string, uint16_t, std::less<>> m_prefixes;  // as the file declares them, the first namespace of each
  std::map<uint16_t, std::string> m_read_uris;              // as the file names the namespaces that schemas list
  std::vector<uint16_t> m_ignorable;                        // namespaces that mc:Ignorable names
};

}  // namespace qox::XML
