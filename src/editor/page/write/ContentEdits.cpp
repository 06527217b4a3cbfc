/*
 * Sorts the changes of a page by the content that has to be written anew, using the element
 * numbers of the old content. One pass over the drawing order collects changed elements, additions
 * and marks for lifted items; the lists are sorted at the end.
 */
#include "editor/page/write/ContentEdits.h"

#include <algorithm>

namespace qox::PDF::Editor {

EditsByForm GatherEdits(const PageItems& items) {
  EditsByForm edits;
  // A changed form changes the content that draws it, so all forms outward are entered. One that
  // is known already ends the walk, as those around it were entered with it.
  const auto touch_forms = [&edits](const PageItem* form) {
    while (form && form->number != PageItem::kNone) {
      const PageItem* const outer = form->GetForm();
      if (!edits[outer].items.emplace(form->number, form).second) return;
      form = outer;
    }
  };
  std::unordered_map<const PageItem*, uint32_t> next;  // where an addition to a group comes, by the group
  for (const PageItem* item : items.order) {
    const bool is_new = item->number == PageItem::kNone;
    if (is_new && item->is_removed) continue;
    const bool is_lifted = item->is_lifted && !item->is_removed;
    if (is_new || is_lifted) {
      const PageItem* around = item->parent;
      while (around && !around->IsGroup(GroupKind::form) && !around->is_lifted) around = around->parent;
      const PageItem* const form = around && around->is_lifted ? around->GetForm() : around;
      // With no old neighbour ahead, the map gives 0, in front of the first element.
      edits[form].additions.push_back({next[item->parent], item});
      touch_forms(form);
    }
    if (is_new) continue;
    const PageItem* const form = item->GetForm();
    const bool has_element = item->kind != ItemKind::group || item->group == GroupKind::form;
    // None means the end of the content and must not be counted up.
    const uint32_t behind = item->last == PageItem::kNone ? PageItem::kNone : item->last + 1;
    if (is_lifted) {  // a clip ends with the state that it belongs to, which stays
      edits[form].marks.push_back({item->number, LiftedMark::begin, item->id});
      edits[form].marks.push_back({has_element ? behind : item->last, LiftedMark::end, item->id});
      touch_forms(form);
    }
    // A lifted item no longer stands at its old number, so it can't tell where its neighbours go.
    if (!item->is_lifted) next[item->parent] = behind;
    if (!has_element || !item->IsChanged()) continue;
    edits[form].items.emplace(item->number, item);
    touch_forms(form);
  }
  for (auto& [form, content] : edits) {
    // Additions at the same number have to keep their drawing order, hence the stable sort.
    std::ranges::stable_sort(content.additions, {}, &ContentEdits::Addition::before);
    std::ranges::sort(content.marks, [](const ContentEdits::Mark& a, const ContentEdits::Mark& b) {
      return std::pair(a.before, a.mark) < std::pair(b.before, b.mark);
    });
  }
  return edits;
}

}  // namespace qox::PDF::Editor
