/*
 * Moves an item, with all that it holds, up or down in the drawing order of a page. Restack first
 * picks what really has to move, then lets a Stack take one step or repeat steps until none is
 * left. Stack works on the flat order, where the contents of a group follow it with a greater
 * depth, and each step keeps order, depths, parent and the item's position in agreement.
 */
#include "editor/page/edit/Restacking.h"

#include <algorithm>

namespace qox::PDF::Editor {
namespace {

// Items that leave no visible change when passed: a step goes on beyond them, so that each step
// counts.
bool IsPainted(const PageItem& item) {
  if (item.is_removed || item.kind == ItemKind::shading) return false;
  return item.kind != ItemKind::path || (item.paint != PaintCode::none && item.paint != PaintCode::end);
}

class Stack {
public:
  Stack(PageItems& page, PageItem& item)
      : m_page(page), m_item(item), m_begin(page.PlaceOf(item)), m_end(page.EndOf(m_begin)) {}

  // Passes the next painted neighbour with its contents. With none left, the item goes behind the
  // end of its group and joins the group around it. This may change only depth and parent, not the
  // order.
  bool MoveForward() {
    const std::vector<PageItem*>& order = m_page.order;
    for (size_t i = m_end; i < order.size() && order[i]->depth >= m_item.depth; i = m_page.EndOf(i))
      if (IsPainted(*order[i])) return MoveTo(m_page.EndOf(i), m_item.parent), true;
    PageItem* const group = m_item.parent;
    if (!group) return false;
    size_t end = m_end;
    while (end < order.size() && order[end]->depth > group->depth) ++end;
    return MoveTo(end, group->parent), true;
  }

  // Never below the outline of a clip
  bool MoveBackward() {
    const std::vector<PageItem*>& order = m_page.order;
    // Going down, the contents of a neighbour come before the neighbour itself; they are deeper
    // and passed over, so the item lands in front of the whole group.
    for (size_t i = m_begin; i > 0 && order[i - 1]->depth >= m_item.depth; --i) {
      const PageItem& below = *order[i - 1];
      if (below.depth > m_item.depth || !IsPainted(below)) continue;
      if (below.IsClipPath()) return false;
      return MoveTo(i - 1, m_item.parent), true;
    }
    return false;
  }

private:
  void MoveTo(size_t place, PageItem* parent) {
    const PageItem* const old_form = m_item.GetForm();
    const Matrix2D old_move = m_item.GetOuterMove();
    const bool is_new = m_item.number == PageItem::kNone;
    // Only the first move sets the home, since later ones no longer start from where the content
    // is written.
    if (!is_new && !m_item.is_lifted) {
      m_item.home = const_cast<PageItem*>(old_form);
      m_item.is_lifted = true;
    }
    const auto begin = m_page.order.begin();
    const auto at = [begin](size_t i) { return begin + static_cast<ptrdiff_t>(i); };
    const size_t size = m_end - m_begin;
    // The place counts in the order before the move. In A B C D, B goes to place 3: the order
    // becomes A C B D, and B begins at 3 - 1 = 2.
    if (place >= m_end) {
      std::rotate(at(m_begin), at(m_end), at(place));
      m_begin = place - size;
    } else {
      std::rotate(at(place), at(m_begin), at(m_end));
      m_begin = place;
    }
    m_end = m_begin + size;
    const int deeper = (parent ? parent->depth + 1 : 0) - m_item.depth;
    for (size_t i = m_begin; i < m_end; ++i)
      m_page.order[i]->depth = static_cast<uint16_t>(m_page.order[i]->depth + deeper);
    m_item.parent = parent;
    // Keeps outer move times own move the same as before, so a new item doesn't shift when it
    // changes groups.
    if (is_new) m_item.move = m_item.GetOuterMove().Inverse() * old_move * m_item.move;
  }

  PageItems& m_page;
  PageItem& m_item;
  size_t m_begin, m_end;
};

}  // namespace

void Restack(PageItems& page, PageItem& item, Step step) {
  page.BeginChange();
  PageItem* moved = &item;
  // The outline alone can't move out of its clip, so the clip group goes, and the picture group
  // around that if there is one.
  if (moved->IsClipPath() && moved->parent) moved = moved->parent;
  if (moved->IsGroup(GroupKind::clip) && moved->parent && moved->parent->IsGroup(GroupKind::picture))
    moved = moved->parent;
  Stack stack(page, *moved);
  const bool is_forward = step == Step::forward || step == Step::to_front;
  const bool is_single = step == Step::forward || step == Step::backward;
  while ((is_forward ? stack.MoveForward() : stack.MoveBackward()) && !is_single) {
  }
}

}  // namespace qox::PDF::Editor
