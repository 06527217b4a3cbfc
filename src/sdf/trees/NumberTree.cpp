/*
 * Looks up and changes integer keys through NTreeNode and TreePut, and can treat the keys as first
 * pages of ranges. When a page goes, EraseAndShift lowers the later keys with ShiftKeys, which
 * edits the numbers in place.
 */
#include "sdf/trees/NumberTree.h"

#include <cmath>

namespace qox::SDF {

NTreeNode NumberTree::GetIterator(int32_t key) const {
  return m_root ? NTreeNode(TreeKind::numbers, *m_root, Number(key)) : NTreeNode(TreeKind::numbers);
}

NTreeNode NumberTree::GetIteratorBegin() const {
  return m_root ? NTreeNode(TreeKind::numbers, *m_root) : NTreeNode(TreeKind::numbers);
}

Obj* NumberTree::GetValue(int32_t key) const {
  const NTreeNode found = GetIterator(key);
  return found.AtEnd() ? nullptr : found.Value();
}

void NumberTree::Put(int32_t key, Obj* value) {
  TreePut(TreeKind::numbers, *m_root, std::make_unique<Number>(key), value);
}
void NumberTree::Erase(int32_t key) { GetIterator(key).Erase(); }

NTreeNode NumberTree::GetIteratorNear(int32_t page) const {
  NTreeNode place(TreeKind::numbers);
  return m_root && place.FindNear(*m_root, Number(page)) ? place : GetIteratorBegin();
}

NTreeNode NumberTree::GetIteratorAtOrBefore(int32_t page) const {
  NTreeNode previous = GetIteratorNear(page);
  for (NTreeNode next = previous; !next.AtEnd(); next.Next()) {
    // With keys 0, 5 and 9, page 6 stops at 9 and gives 5. Page 9 passes no later key, so the loop
    // runs out and gives the end.
    if (std::trunc(next.Key()->GetNumber()) > page) return previous;
    previous = next;
  }
  return NTreeNode(TreeKind::numbers);
}

void NumberTree::EraseAndShift(const NTreeNode& range) {
  NTreeNode following = range;
  following.Next();
  if (following.AtEnd()) return;
  const double start = std::nearbyint(range.Key()->GetNumber());
  const double end = std::nearbyint(following.Key()->GetNumber());
  ShiftKeys(static_cast<int32_t>(end), -1);
  // A range of one page has no pages left. With keys 4 and 5, the 5 has just become 4, and the old
  // pair at 4 must go or the key would be there twice. Shifting moves no pairs, so the place is
  // still right.
  if (end - 1 == start) NTreeNode(range).Erase();
}

// The limits move like the keys: they stay around them, whatever they were.
void NumberTree::ShiftKeys(int32_t first, int32_t distance) {
  auto shift = [&](Obj& key) {
    if (key.IsNumber() && key.GetNumber() >= first) key.SetNumber(key.GetNumber() + distance);
  };
  // A node reached twice, through a loop or two parents, would have its keys shifted twice.
  std::set<const Obj*> visited;
  std::vector<Obj*> to_do{m_root};
  while (!to_do.empty()) {
    Obj& node = *to_do.back();
    to_do.pop_back();
    if (!node.IsDict() || !visited.insert(node.GetDirect()).second) continue;
    ForEachInArrayOrSingle(node, N::Limits, [&](Obj* limit, size_t) { shift(*limit); });
    ForEachInArrayOrSingle(node, N::Kids, [&](Obj* kid, size_t) { to_do.push_back(kid); });
    ForEachInArrayOrSingle(node, N::Nums, [&](Obj* element, size_t i) {
      if (i % 2 == 0) shift(*element);
    });
  }
}

}  // namespace qox::SDF
