/*
 * Finds the part of a tagged document's structure tree that belongs to chosen pages, and what has
 * to stay behind. AddPage comes first, for each page: through the parent tree it notes the
 * elements that the page, its annotations and its form XObjects refer to. Collect then climbs from
 * these to the root to learn which branches matter, and walks down again to gather the elements
 * with their roles, classes and IDs and the set of excluded objects. When a climb fails or the
 * walk down misses a noted element, this shortcut is dropped and the whole tree is walked.
 */
#include "pdf/import/StructImportCollector.h"

#include <algorithm>

#include "pdf/doc/PDFDoc.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Struct {

using SDF::FindLive;
using SDF::N;
using SDF::Obj;

namespace {

// Bounds the climb in FindWay, where /P may run in a circle, and the recursion of FilterElement.
constexpr size_t kDeepest = 500;  // elements inside each other

void AppendValues(const Obj* dict, std::vector<Obj*>& list) {
  if (dict && dict->IsDict())
    for (SDF::DictEntry entry : dict->Entries()) list.push_back(entry.value);
}

}  // namespace

StructImportCollector::StructImportCollector(const PDFDoc& source)
    : parent_tree(FindLive(source.GetStructTree(), N::ParentTree)),
      m_root(source.GetStructTree()),
      m_lists(ListIndex::Of(source)) {}

Obj* StructImportCollector::FindParent(const Obj& object, SDF::Key key) const {
  const Obj* number = SDF::FindNumber(&object, key);
  if (!number || !parent_tree.IsValid()) return nullptr;
  Obj* found = parent_tree.GetValue(static_cast<int32_t>(number->GetNumber()));
  return found && !found->IsFree() ? found : nullptr;
}

void StructImportCollector::AddStructParentOwner(Obj& object, bool is_widget) {
  Obj* element = FindParent(object, N::StructParent);
  if (!element || !element->IsIndirect() || !element->IsDict()) return;
  m_referenced.insert(element);
  if (m_with_parent.insert(&object).second) objects_with_parent.push_back(&object);
  if (is_widget) owners.emplace(&object, element);
}

void StructImportCollector::AddStructParentsOwner(Obj& object) {
  const Obj* marks = FindParent(object, N::StructParents);
  if (!marks || !marks->IsArray()) return;
  // A page or form has an array here, with the element for each marked-content number at that
  // index.
  for (size_t i = 0; i < marks->Size(); ++i)
    if (const Obj* element = marks->GetAt(i); !element->IsFree() && element->IsDict()) m_referenced.insert(element);
  pages_with_parents.push_back(&object);
}

void StructImportCollector::AddFormXObjects(std::vector<Obj*> to_do) {
  while (!to_do.empty()) {
    Obj* form = to_do.back();
    to_do.pop_back();
    // Forms may hold each other or be shared; the set of seen owners ends such circles.
    if (!form || form->IsFree() || !form->IsStream() || !m_seen_owners.insert(form).second) continue;
    AddStructParentOwner(*form, false);
    AddStructParentsOwner(*form);
    AppendValues(FindLive(FindLive(form, N::Resources), N::XObject), to_do);
  }
}

void StructImportCollector::AddPageAnnots(Page page) {
  for (uint32_t i = 0; i < page.GetNumAnnots(); ++i) {
    Obj* annot = page.GetAnnot(i);
    if (!annot || annot->IsFree() || !annot->IsDict() || !m_seen_owners.insert(annot).second) continue;
    AddStructParentOwner(*annot, SDF::HasName(annot, N::Subtype, N::Widget));
    const Obj* appearance = FindLive(annot, N::AP);
    for (SDF::Key state : {SDF::Key(N::N), SDF::Key(N::R), SDF::Key(N::D)}) {
      Obj* look = FindLive(appearance, state);
      // An appearance is either a stream or a dictionary of streams by state. Both it and its
      // values go in, and AddFormXObjects drops what is no stream.
      std::vector<Obj*> forms{look};
      AppendValues(look, forms);
      AddFormXObjects(std::move(forms));
    }
  }
}

void StructImportCollector::AddPage(Page page) {
  if (!m_pages.insert(page.GetSDFObj()).second || !parent_tree.IsValid()) return;
  AddStructParentsOwner(*page.GetSDFObj());
  AddPageAnnots(page);
  std::vector<Obj*> forms;
  AppendValues(FindLive(page.FindInheritedAttribute(N::Resources), N::XObject), forms);
  AddFormXObjects(std::move(forms));
}

void StructImportCollector::Collect() {
  if (!m_root.IsValid() || m_referenced.empty()) return;
  // One element without a way to the root makes the shortcut unusable: with m_on_way empty, Filter
  // visits the whole tree.
  if (!std::ranges::all_of(m_referenced, [this](const Obj* element) { return FindWay(element); })) ForgetWays();
  // Goes before the lines below, because a second walk inside Filter clears the excluded set.
  Filter();
  // The old keys lead to all the rest of the tree.
  excluded.insert(m_root.GetSDFObj());
  for (const Obj* object : objects_with_parent) excluded.insert(object->FindObj(N::StructParent));
  for (const Obj* object : pages_with_parents) excluded.insert(object->FindObj(N::StructParents));
}

// From an element up to the root. False in a damaged tree.
bool StructImportCollector::FindWay(const Obj* element) {
  std::vector<const Obj*> way;
  // The climb ends at the root or at an element that is on a way already. Running out of parents
  // leaves null, hence false.
  for (; element && !element->IsEqual(m_root.GetSDFObj()) && !m_on_way.contains(element);
       element = SDF::FindDict(element, N::P)) {
    way.push_back(element);
    if (way.size() > kDeepest) return false;
  }
  m_on_way.insert(way.begin(), way.end());
  const Obj* parent = element && element->IsEqual(m_root.GetSDFObj()) ? m_root.GetSDFObj() : element;
  // From the top down: for P inside Sect, the root gets Sect as a kid, then Sect gets P.
  for (; !way.empty(); way.pop_back()) {
    m_kids_on_way[parent].push_back(way.back());
    parent = way.back();
  }
  return element;
}

void StructImportCollector::ForgetWays() {
  m_on_way.clear();
  m_kids_on_way.clear();
  m_with_long_lists.clear();
  kept_kids.clear();
}

// The places of the kids on the way and of the pages' content. Null when all kids must be looked at.
const std::vector<uint32_t>* StructImportCollector::FindWantedKids(Obj& parent) {
  const Obj* kids = FindLive(&parent, N::K);
  if (m_on_way.empty() || !kids || !kids->IsArray() || kids->Size() < ListIndex::kLong) return nullptr;
  std::vector<const Obj*> keys = m_kids_on_way[&parent];
  // In a table row all kids count, since FilterElement keeps cells without content on the pages to
  // hold the columns. With as many keys as kids the index would save nothing.
  if (keys.size() + m_pages.size() >= kids->Size() || FindStandardType(parent) == "TR") return nullptr;
  keys.insert(keys.end(), m_pages.begin(), m_pages.end());
  const Obj* list = kids->GetDirect();
  // Elements are filed under themselves and content items under their page, which is why the pages
  // are among the keys.
  const ListIndex::Places& places = m_lists->GetPlaces(*list, [&](Obj& kid, const ListIndex::Add& add) {
    const ContentItem item(&kid, &parent);
    add(item.GetType() == ContentItem::e_Unknown ? &kid : item.GetPage().GetSDFObj());
  });
  m_with_long_lists.insert(&parent);
  // FilterElement uses this pointer while its recursion adds further lists, so the entries of
  // kept_kids must stay where they are when it grows.
  return &(kept_kids[list] = FindPlaces(places, keys));
}

// Kids that the shortcut passes over don't get into the excluded set; this recognizes them by a /P
// that has a long list.
bool StructImportCollector::IsUnlistedKid(const Obj& object) const {
  if (m_with_long_lists.empty() || !object.IsIndirect() || m_on_way.contains(&object)) return false;
  return m_with_long_lists.contains(SDF::FindDict(&object, N::P));
}

// Where the tree is sound, only what leads to the pages is looked at: it may describe thousands of others.
void StructImportCollector::Filter() {
  const std::vector<uint32_t>* wanted = FindWantedKids(*m_root.GetSDFObj());
  const size_t num_kids = wanted ? wanted->size() : m_root.GetNumKids();
  for (uint32_t i = 0; i < num_kids; ++i) {
    const SElement kid = m_root.GetKid(wanted ? (*wanted)[i] : i);
    if (FilterElement(kid, 0)) top_elements.push_back(kid.GetSDFObj());
  }
  const auto is_seen = [this](const Obj* element) { return m_seen_elements.contains(element); };
  // The walk can miss a referenced element when /P and /K disagree. Then all starts afresh,
  // m_seen_elements included, which would turn away the elements met before. The second walk has
  // an empty m_on_way, so it ends here.
  if (m_on_way.empty() || std::ranges::all_of(m_referenced, is_seen)) return;
  ForgetWays();
  m_seen_elements.clear();
  top_elements.clear();
  excluded.clear();
  elements.clear();
  Filter();
}

// An element stays when it, or one below it, has content on the pages.
bool StructImportCollector::FilterElement(const SElement& element, size_t depth) {
  Obj* object = element.GetSDFObj();
  if (object && !m_on_way.empty() && !m_on_way.contains(object)) {
    excluded.insert(object);
    return false;
  }
  if (depth > kDeepest || !object || !object->IsDict() || !m_seen_elements.insert(object).second) return false;
  bool stays = false;
  std::vector<const Obj*> foreign;
  std::vector<SElement> other_cells;
  const std::vector<uint32_t>* wanted = FindWantedKids(*object);
  const size_t num_kids = wanted ? wanted->size() : element.GetNumKids();
  for (size_t k = 0; k < num_kids; ++k) {
    // With wanted places 0, 7 and 9, the second round looks at kid 7.
    const uint32_t i = wanted ? (*wanted)[k] : static_cast<uint32_t>(k);
    if (!element.IsContentItem(i)) {
      const SElement kid = element.GetAsStructElem(i);
      if (FilterElement(kid, depth + 1))
        stays = true;
      else if (excluded.contains(kid.GetSDFObj()) && IsCell(*kid.GetSDFObj()))
        other_cells.push_back(kid);
      continue;
    }
    stays |= m_referenced.contains(object);
    const ContentItem item = element.GetAsContentItem(i);
    if (IsForeignContent(item)) foreign.push_back(item.GetSDFObj());
  }
  // An element that goes takes its content with it, so foreign items need excluding only in one
  // that stays.
  if (!stays) {
    excluded.insert(object);
    return false;
  }
  NoteNames(element);
  elements.push_back(object);
  excluded.insert(foreign.begin(), foreign.end());
  for (const SElement& cell : other_cells) KeepEmpty(cell);
  return true;
}

// Empty for an element without a type, or with one that nobody explains.
StringRef StructImportCollector::FindStandardType(const Obj& element) const {
  constexpr int kMostSteps = 10;  // of a role map, which may lead round in circles
  const Obj* const name = SDF::FindName(&element, N::S);
  const char* type = name ? name->GetName() : nullptr;
  // With a role map from A to B and from B to TD, two steps give TD. A name that maps to nothing
  // ends as null, so the result is empty.
  for (int i = 0; type && i < kMostSteps && !IsStandardStructType(type); ++i)
    type = m_root.GetRoleMap().GetDirectMap(type);
  return type ? StringRef(type) : StringRef();
}

bool StructImportCollector::IsCell(const Obj& element) const {
  const StringRef type = FindStandardType(element);
  return type == "TD" || type == "TH";
}

// Without a cell that has nothing on the pages, the others of its row would move to other columns.
void StructImportCollector::KeepEmpty(const SElement& cell) {
  Obj& object = *cell.GetSDFObj();
  // The cell loses its exclusion and its kids get one instead, so it arrives without content.
  excluded.erase(&object);
  SDF::ForEachInArrayOrSingle(object, N::K, [this](const Obj* kid, size_t) { excluded.insert(kid); });
  NoteNames(cell);
  elements.push_back(&object);
}

bool StructImportCollector::IsForeignContent(const ContentItem& item) const {
  return !m_pages.contains(item.GetPage().GetSDFObj()) ||
         (item.GetType() == ContentItem::e_OBJR && !m_with_parent.contains(item.GetRefObj()));
}

void StructImportCollector::NoteNames(const SElement& element) {
  const ClassMap class_map = m_root.GetClassMap();
  SDF::ForEachInArrayOrSingle(*element.GetSDFObj(), N::C, [&](const Obj* name, size_t) {
    if (!class_map.IsValid() || !name->IsName()) return;
    if (Obj* definition = class_map.GetSDFObj()->FindObj(name->GetName())) classes.emplace(name->GetName(), definition);
  });
  // The owner is the element that the root finds for the ID, which needn't be this one.
  if (const Obj* id = element.GetID(); id && id->IsString())
    if (Obj* owner = m_root.GetElement(SDF::BytesOf(*id)).GetSDFObj()) ids.emplace(SDF::BytesOf(*id).View(), owner);
  if (const Obj* type = element.GetSDFObj()->FindObj(N::S); type && type->IsName()) NoteRoles(type->GetName());
}

void StructImportCollector::NoteRoles(std::string type) {
  const RoleMap role_map = m_root.GetRoleMap();
  // A failed emplace ends the chain: for A to B and B to A, both are noted and the second visit to
  // A stops the loop.
  while (!IsStandardStructType(type)) {
    const char* target = role_map.GetDirectMap(type);
    if (!target || !roles.emplace(type, target).second) return;
    type = target;
  }
}

}  // namespace qox::PDF::Struct
