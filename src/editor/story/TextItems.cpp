/*
 * Pairs the text items of a page with the looks of its story by their order, so that a letter's
 * position leads to its item.
 */
#include "editor/story/TextItems.h"

#include <algorithm>

namespace qox::PDF::Editor {

TextItems::TextItems(const Story& story, const PageItems* items) : m_story(story) {
  if (!items) return;
  for (const PageItem* const item : items->order)
    if (item->kind == ItemKind::text) m_items.push_back(item);
  // Unequal counts would pair letters with the wrong items.
  if (m_items.size() != story.looks.size()) m_items.clear();
  std::ranges::sort(m_items, {}, &PageItem::id);  // some may have gone elsewhere
}

const PageItem* TextItems::Find(const Letter& letter) const {
  if (letter.IsBlank() || m_items.empty()) return nullptr;
  const auto next = std::ranges::upper_bound(m_story.looks, letter.position, {}, &Look::position);
  // With looks at 0, 5 and 9, a letter at 6 gets the second item.
  return next == m_story.looks.begin() ? nullptr : m_items[static_cast<size_t>(next - m_story.looks.begin()) - 1];
}

}  // namespace qox::PDF::Editor
