// The fields of an FDF document: names and values, in a tree.
//
//   /Fields [<< /T (a partial name)  /V (value)  /Kids [the same again] >> ...]
#pragma once

#include <unordered_map>
#include <vector>

#include "pdf/field/Field.h"

namespace qox::FDF {

struct FDFField {
  SDF::Obj* field = nullptr;   // its dictionary
  SDF::Obj* fields = nullptr;  // the array in which its full name begins

  SDF::Obj* GetValue() const;
  UString GetPartialName() const;
  UString GetName() const;  // with the names of all above it; empty when it isn't in the tree
  // As fields of this type have it: a name, or a string. An empty one changes nothing.
  void SetText(PDF::Field::Type type, const UString& value) const;
};

// Walks the fields that have none below themselves. What refers to itself is left out, and what nests too deep.
class FDFFieldIterator {
public:
  FDFFieldIterator() noexcept = default;  // the end
  explicit FDFFieldIterator(SDF::Obj* fields);

  bool AtEnd() const noexcept { return !m_current; }
  FDFField Current() const noexcept { return {m_current, m_fields}; }
  SDF::Obj* GetNode() const noexcept { return m_current; }
  UString GetName() const;
  void Next();
  bool FindAgain(const SDF::Obj* fields) const;  // the tree still has this field there

private:
  struct Level {
    SDF::Obj* owner;  // null for the array of all
    SDF::Obj* nodes;
    size_t next;
  };
  bool IsOnPath(const SDF::Obj* node) const;

  SDF::Obj *m_fields = nullptr, *m_current = nullptr;
  std::vector<Level> m_path;
  uint64_t m_steps_left = 0;  // damaged trees may hold their nodes so often that no walk would end
};

// Finds fields by their full names, and makes new ones. The names are read once: nobody else may change them between
// two searches. Before a new field is made, the nodes above it are checked.
class FDFFieldTree {
public:
  explicit FDFFieldTree(SDF::Obj& fields) : m_fields(fields) {}
  const SDF::Obj& GetFields() const noexcept { return m_fields; }

  SDF::Obj* Find(const UString& name);  // null when there is none
  // Below the nodes that are there already, unless these have values. There may be two of a name.
  SDF::Obj& Create(const UString& name);

private:
  struct Place {
    size_t index;  // in the list: of the node, or of the nameless one that it is below
    SDF::Obj* node;
  };
  // The nodes of a list that have no value, by their names.
  struct Nodes {
    std::unordered_map<std::u16string, Place> by_name;
    size_t size = 0;  // of the list
  };
  static void AddNodes(const SDF::Obj& list, size_t depth, size_t index, Nodes& nodes);
  Nodes& NodesIn(const SDF::Obj& list);
  SDF::Obj* FindNode(const SDF::Obj& list, const std::u16string& name);  // null when there is none

  SDF::Obj& m_fields;
  std::unordered_map<const SDF::Obj*, Nodes> m_lists;  // those that are read
  std::unordered_map<std::u16string, SDF::Obj*> m_by_name;
  bool m_is_read = false;
};

}  // namespace qox::FDF
