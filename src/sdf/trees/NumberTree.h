// A map from integers to objects: page labels, the parents of marked content.
#pragma once

#include "sdf/trees/NTreeNode.h"

namespace qox::SDF {

class NumberTree {
public:
  explicit NumberTree(Obj* root = nullptr) noexcept : m_root(root) {}

  bool IsValid() const { return m_root && !m_root->IsFree() && m_root->IsDict(); }
  Obj* GetSDFObj() const noexcept { return m_root; }

  NTreeNode GetIterator(int32_t key) const;  // the end when the key is missing
  NTreeNode GetIteratorBegin() const;
  Obj* GetValue(int32_t key) const;  // null when the key is missing
  void Put(int32_t key, Obj* value);
  void Erase(int32_t key);

  // For trees whose keys are the first pages of ranges.
  // A range to look from for the one that holds a page: mostly that one itself, in damaged trees the first of all.
  NTreeNode GetIteratorNear(int32_t page) const;
  // The range that holds a page, or the first one. The end for the last range, behind which nothing is to be moved.
  NTreeNode GetIteratorAtOrBefore(int32_t page) const;
  void EraseAndShift(const NTreeNode& range);       // a page of the range was removed, perhaps its only one
  void ShiftKeys(int32_t first, int32_t distance);  // all from `first` on; none may pass another one

private:
  Obj* m_root;
};

}  // namespace qox::SDF
