#include "editor/page/write/ContentEdits.h"

namespace qox::PDF::Editor {
namespace {

const PageItem* FindForm(const PageItem* item) {
  while (item && !item->IsGroup(GroupKind::form)) item = item->parent;
  return item;
}

}  // namespace

EditsByForm GatherEdits(const PageItems& items) {
  EditsByForm edits;
  const auto touch_forms = [&edits](const PageItem* form) {
    while (form) {
      const PageItem* const outer = FindForm(form->parent);
      if (form->number == PageItem::kNone || !edits[outer].items.emplace(form->number, form).second) return;
      form = outer;
    }
  };
  std::unordered_map<const PageItem*, uint32_t> next;  // where an addition to a group comes, by the group
  for (const PageItem* item : items.order) {
    const PageItem* const form = FindForm(item->parent);
    if (item->number == PageItem::kNone) {
      if (item->is_removed) continue;
      edits[form].additions.push_back({next[item->parent], item});
      touch_forms(form);
      continue;
    }
    next[item->parent] = item->last == PageItem::kNone ? PageItem::kNone : item->last + 1;
    const bool has_element = item->kind != ItemKind::group || item->group == GroupKind::form;
    if (!has_element || !item->IsChanged()) continue;
    edits[form].items.emplace(item->number, item);
    touch_forms(form);
  }
  return edits;
}

}  // namespace qox::PDF::Editor
