// What each kind of derived data depends on. Changes that can't be looked at count.
#include <algorithm>

#include "base/core/Exception.h"
#include "sdf/doc/CacheIdentifier.h"
#include "sdf/objects/Visitors.h"

namespace qox::SDF {
namespace {

bool IsOfType(const Obj& dict, N type) {
  const Obj* value = dict.FindObj(N::Type);
  return value && value->IsName(type);
}

// The dictionary in which something was modified; null when the change is not that small.
const Obj* FindChangedDict(const ObjChange& change) {
  // A change without a second object, or in something that is no dictionary, such as a stream,
  // gives null, and the callers then count it as a change.
  const Obj* value = change.second ? change.first->GetDirect(false) : nullptr;
  return value && value->IsDict() ? value : nullptr;
}

// Whether the change is the value of one of these entries.
bool IsValueOf(const Obj& dict, std::initializer_list<N> keys, const Obj* changed) {
  // Compares addresses, not contents, with what the entries hold now. A missing entry can't match
  // by accident: the callers have made sure that the change names an object.
  return std::any_of(keys.begin(), keys.end(), [&](N key) { return dict.FindObj(key) == changed; });
}

bool HasEntries(const Obj& object) { return object.IsDict() || object.IsStream(); }

void AddValue(const Obj& dict, N key, std::set<Obj*>& stops) {
  if (Obj* value = dict.FindObj(key)) stops.insert(value);
}

void AddAnnots(const Obj& page, std::set<Obj*>& stops) {
  Obj* annots = page.FindObj(N::Annots);
  if (!annots || !annots->IsArray()) return;
  stops.insert(annots);
  // The elements are stops of their own, so an annotation is also left out when the walk comes to
  // it by another way than the array.
  for (size_t i = 0; i < annots->Size(); ++i) stops.insert(annots->GetAt(i));
}

}  // namespace

bool ThumbCacheIdentifier::IsChangeIgnored(const ObjChange& change) const try {
  const Obj* dict = FindChangedDict(change);
  return dict && IsOfType(*dict, N::Page) && IsValueOf(*dict, {N::Annots}, change.second);
} catch (const Common::Exception&) {
  return false;
}

void ThumbCacheIdentifier::AddStops(Obj& visited, std::set<Obj*>& stops) const try {
  if (!HasEntries(visited)) return;
  if (IsOfType(visited, N::Page) || IsOfType(visited, N::Pages)) stops.insert(&visited);
  AddAnnots(visited, stops);
} catch (const Common::Exception&) {
}

bool DispCacheIdentifier::IsChangeIgnored(const ObjChange& change) const try {
  const Obj* dict = FindChangedDict(change);
  if (!dict) return false;
  if (IsOfType(*dict, N::Page)) return IsValueOf(*dict, {N::Annots, N::Rotate}, change.second);
  // Pages inherit from these nodes, so only the list of children is ignored here: a new /Count
  // does not matter, a new /MediaBox counts.
  return IsOfType(*dict, N::Pages) && IsValueOf(*dict, {N::Kids, N::Count}, change.second);
} catch (const Common::Exception&) {
  return false;
}

void DispCacheIdentifier::AddStops(Obj& visited, std::set<Obj*>& stops) const try {
  if (!HasEntries(visited)) return;
  if (IsOfType(visited, N::Page)) {
    stops.insert(&visited);
    AddAnnots(visited, stops);
    AddValue(visited, N::Rotate, stops);
  } else if (IsOfType(visited, N::Pages)) {
    // The node itself is no stop, unlike a page: its other entries can be inherited and belong to
    // the dependencies.
    AddValue(visited, N::Kids, stops);
    AddValue(visited, N::Count, stops);
  }
} catch (const Common::Exception&) {
}

void SkipPagesCacheIdentifier::AddStops(Obj& visited, std::set<Obj*>& stops) const try {
  if (!HasEntries(visited)) return;
  if (IsOfType(visited, N::Page)) {
    stops.insert(&visited);
  } else if (IsOfType(visited, N::Catalog)) {
    for (auto [key, value] : visited.Entries()) {
      // All values but /Pages are stops, so from the catalog the walk goes on into the page tree
      // alone, and ends there at the pages.
      if (key->Text() != "Pages") stops.insert(value);
    }
  }
} catch (const Common::Exception&) {
}

bool OCGCacheIdentifier::IsChangeIgnored(const ObjChange& change) const try {
  const Obj* dict = FindChangedDict(change);
  if (!dict || !IsOfType(*dict, N::Catalog)) return false;
  Obj* properties = dict->FindObj(N::OCProperties);
  if (!properties || properties->IsIndirect()) return true;  // that one tells of its changes itself
  // A direct /OCProperties is part of the catalog, so its changes arrive under the catalog's name.
  // The search tells whether the changed object lies in it: an array nested there counts, the
  // value of /Pages does not.
  FindDirectObjVisitor search(*change.second);
  properties->Accept(search);
  return !search.HasFound();
} catch (const Common::Exception&) {
  return false;
}

void OCGCacheIdentifier::AddStops(Obj& visited, std::set<Obj*>& stops) const try {
  if (!visited.IsDict()) return;
  if (IsOfType(visited, N::Page)) {
    stops.insert(&visited);
  } else if (IsOfType(visited, N::Catalog)) {
    ExcludeVisitor others(stops);
    for (auto [key, value] : visited.Entries()) {
      if (key->Text() != "OCProperties") value->Accept(others);
    }
  }
} catch (const Common::Exception&) {
}

}  // namespace qox::SDF
