// Sorted maps in a document: name trees, whose keys are strings, and number trees.
//
//   leaf:        /Limits [first last]  /Names [key value key value ...]   (/Nums in a number tree)
//   inner node:  /Limits [first last]  /Kids [node node ...]
//
// The root has no /Limits. A node that grows beyond 20 pairs or 40 kids is split in two.
#pragma once

#include <cstdint>
#include <vector>

#include "sdf/objects/Objects.h"

namespace qox::SDF {

enum class TreeKind : uint8_t { names, numbers };

// A place in a tree. Changes of the tree through anything else leave it pointing at the wrong one.
class NTreeNode {
public:
  explicit NTreeNode(TreeKind kind = TreeKind::names) noexcept : m_kind(kind) {}  // the end
  NTreeNode(TreeKind kind, Obj& root);                                            // at the first pair
  NTreeNode(TreeKind kind, Obj& root, const Obj& key);                            // at the end when the key is missing

  bool AtEnd() const noexcept { return m_path.empty(); }
  Obj* Key() const;
  Obj* Value() const;
  void Next();
  void Erase();  // the pair; this is the end then
  bool IsEqual(const NTreeNode& other) const noexcept { return m_path == other.m_path; }

private:
  friend class NumberTree;
  struct Level {
    Array* array;  // /Kids, or the pairs of a leaf
    int64_t position;
    bool is_leaf;
    friend bool operator==(const Level&, const Level&) = default;
  };
  bool Find(Obj& root, const Obj& key);
  bool FindInLeaf(Array& pairs, const Obj& key);
  bool FindNear(Obj& root, const Obj& key);
  void Enter(Obj& node);
  const Level& Leaf() const;

  TreeKind m_kind;
  uint32_t m_entered = 0;  // nodes so far; a tree has no more than the document has objects
  std::vector<Level> m_path;
};

// Numbers by value, strings by their unsigned bytes: below zero when `a` comes first.
int CompareTreeKeys(const Obj& a, const Obj& b);
// The value of a key that exists is replaced. Takes the value, unless it raises an error.
void TreePut(TreeKind kind, Obj& root, ObjHolder key, Obj* value);

}  // namespace qox::SDF
