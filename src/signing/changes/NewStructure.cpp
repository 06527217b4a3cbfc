/*
 * Accepts the later structure tree only if the earlier one had neither /K nor /ParentTree. The
 * elements below /K are walked first and kept in a set, then the parent tree is held against that
 * set, so it can't name an element that the walk didn't reach. Without /K the set stays empty, and
 * a parent tree may hold nothing but empty arrays.
 */
#include "signing/changes/NewStructure.h"

#include <unordered_set>
#include <vector>

#include "pdf/annot/Annot.h"
#include "sdf/objects/Lookup.h"
#include "signing/changes/UnseenFields.h"

namespace qox::PDF {

using SDF::Obj;

namespace {

using Elements = std::unordered_set<const Obj*>;

// False when one of them stands for anything else than such a field, as for a text of a page.
bool CollectElements(const Obj& top, Elements& elements) {
  std::vector<const Obj*> waiting = {&top};
  while (!waiting.empty()) {
    const Obj* const item = waiting.back()->GetDirect();
    waiting.pop_back();
    if (item->IsArray()) {
      // An array met again is skipped, so kids that lead back to it can't keep the walk going.
      if (!elements.insert(item).second) continue;
      for (size_t i = 0; i < item->Size(); ++i) waiting.push_back(item->GetAt(i));
    } else if (const Obj* const object = SDF::FindDict(item, "Obj")) {
      if (!Annot(const_cast<Obj*>(object)).Is(Annot::e_widget) || !HoldsSignaturesOnly(*object)) return false;
    } else if (item->IsDict() && SDF::FindLive(item, "S")) {
      const Obj* const kids = SDF::FindLive(item, "K");
      if (elements.insert(item).second && kids) waiting.push_back(kids);
    } else if (!item->IsNull()) {
      // Such as a number, which stands for marked content of a page.
      return false;
    }
  }
  return true;
}

// Annotations are looked up here by their numbers, and the texts of pages, which have lists.
bool KnowsOnly(const Obj& parent_tree, const Elements& elements) {
  const Obj* const numbers = SDF::FindArray(&parent_tree, "Nums");
  if (!numbers || parent_tree.FindObj("Kids")) return false;
  // Keys and values alternate: [0 A 1 B] has its values at 1 and 3.
  for (size_t i = 1; i < numbers->Size(); i += 2) {
    const Obj& value = *numbers->GetAt(i);
    // An empty array lists no content of a page, but a single entry is enough to refuse.
    if (value.IsArray() ? value.Size() > 0 : !elements.contains(value.GetDirect())) return false;
  }
  return true;
}

}  // namespace

bool HoldsNewSignaturesOnly(SDF::Document& current, SDF::Document& earlier) {
  const Obj* const now = SDF::FindDict(current.GetRoot(), "StructTreeRoot");
  const Obj* const then = SDF::FindDict(earlier.GetRoot(), "StructTreeRoot");
  if (!now || !then || then->FindObj("K") || then->FindObj("ParentTree")) return false;
  Elements elements;
  const Obj* const kids = SDF::FindLive(now, "K");
  const Obj* const parent_tree = SDF::FindDict(now, "ParentTree");
  return (!kids || CollectElements(*kids, elements)) && (!parent_tree || KnowsOnly(*parent_tree, elements));
}

}  // namespace qox::PDF
