/*
 * Finds the items that callers mean and answers questions about their extent and clips. Choose
 * turns identifiers into items, may widen them to a range or to the groups around them, and passes
 * them through a Chooser that keeps each one once. The other functions work on such selections or
 * single items. They rely on the page order, in which a group stands before its contents and EndOf
 * gives the place behind them.
 */
#include "editor/page/edit/Selection.h"

#include <algorithm>
#include <unordered_set>

namespace qox::PDF::Editor {
namespace {

bool IsWhole(const PageItem& group) { return group.IsGroup(GroupKind::form) || group.IsGroup(GroupKind::picture); }

// Items within others that are chosen, too, aren't chosen on their own.
class Chooser {
public:
  void Add(PageItem* item) {
    for (const PageItem* group = item->parent; group; group = group->parent)
      if (m_chosen.contains(group)) return;
    // With groups, several named items may lead to the same form; it is taken once, where it first
    // came up.
    if (m_chosen.insert(item).second) m_items.push_back(item);
  }
  Selection Take() { return std::move(m_items); }

private:
  std::unordered_set<const PageItem*> m_chosen;
  Selection m_items;
};

}  // namespace

Selection Choose(const PageItems& page, std::span<const uint32_t> ids, const Choice& choice) {
  Selection named;
  for (const uint32_t id : ids)
    if (PageItem* const item = page.Find(id)) named.push_back(item);
  // A range needs two items that were found; otherwise the named ones are taken singly.
  if (choice.as_range && named.size() == 2) {
    auto [first, last] = std::minmax({page.PlaceOf(*named[0]), page.PlaceOf(*named[1])});
    // The range includes what the last item holds.
    last = page.EndOf(last);
    named.clear();
    std::copy_if(page.order.begin() + static_cast<ptrdiff_t>(first), page.order.begin() + static_cast<ptrdiff_t>(last),
                 std::back_inserter(named), [](const PageItem* item) { return !item->is_removed; });
  }
  Chooser chooser;
  for (PageItem* item : named) {
    // The search starts at the parent, so a form that is named itself gives way to a form around
    // it. Clips on the way are passed.
    PageItem* group = choice.with_groups ? item->parent : nullptr;
    while (group && !IsWhole(*group)) group = group->parent;
    if (group) item = group;
    PageItem* const clip = item->IsPicture() ? FindClip(*item) : nullptr;
    if (clip && ClipsOnlyPicture(page, *clip)) chooser.Add(clip);
    chooser.Add(item);
  }
  return chooser.Take();
}

Selection GetLeaves(const PageItems& page, const Selection& items, bool through_forms) {
  Selection leaves;
  for (PageItem* const chosen : items) {
    if (chosen->kind != ItemKind::group) {
      leaves.push_back(chosen);
      continue;
    }
    const size_t begin = page.PlaceOf(*chosen), end = page.EndOf(begin);
    for (size_t i = begin; i < end;) {
      PageItem* const item = page.order[i];
      const bool is_form = !through_forms && item->IsGroup(GroupKind::form);
      // Groups other than forms are never leaves; their contents follow in the order. A form that
      // stays whole is skipped with its contents, even if it is removed.
      if (!item->is_removed && (is_form || item->kind != ItemKind::group)) leaves.push_back(item);
      i = is_form ? page.EndOf(i) : i + 1;
    }
  }
  return leaves;
}

Rect GetBox(const Selection& items) {
  std::optional<Rect> box;
  for (const PageItem* const item : items) {
    // A line has a box without height and still counts; only a box that is a single point is left
    // out.
    const Rect own = BoxOf(item->quad);
    if (own.x1 != own.x2 || own.y1 != own.y2) Extend(box, own);
  }
  return box.value_or(Rect());
}

PageItem* FindClip(const PageItem& item) {
  // A clip path doesn't clip itself, so its search starts outside its own group.
  const PageItem* group = item.IsClipPath() && item.parent ? item.parent->parent : item.parent;
  while (group && (!group->IsGroup(GroupKind::clip) || !group->clip_path || group->clip_path->is_removed))
    group = group->parent;
  return group ? group->clip_path : nullptr;
}

// The path must have a parent. Removed items and unpainted paths don't count; anything else that
// isn't a picture, or a second picture, gives false, and so does a clip without pictures.
bool ClipsOnlyPicture(const PageItems& page, const PageItem& clip_path) {
  size_t pictures = 0;
  const size_t begin = page.PlaceOf(*clip_path.parent), end = page.EndOf(begin);
  for (size_t i = begin + 1; i < end; ++i) {
    const PageItem& item = *page.order[i];
    if (&item == &clip_path || item.is_removed || (item.kind == ItemKind::path && item.paint == PaintCode::none))
      continue;
    if (!item.IsPicture() || ++pictures > 1) return false;
  }
  return pictures == 1;
}

Rect GetVisibleBox(const PageItem& item) {
  const Rect box = BoxOf(item.quad);
  const PageItem* const clip = item.IsPicture() ? FindClip(item) : nullptr;
  Rect visible;
  // Only the nearest clip counts, by its bounding box. If the two don't meet, the whole box is
  // returned.
  return clip && visible.IntersectRect(box, BoxOf(clip->quad)) ? visible : box;
}

}  // namespace qox::PDF::Editor
