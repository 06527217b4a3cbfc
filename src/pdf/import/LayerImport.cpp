/*
 * Finds which layer groups the copied content reaches and merges them into the destination's layer
 * settings. AddUser walks the objects and collects groups in m_used; Exclude keeps the remaining
 * groups from being cloned; Merge runs after cloning, because it asks the cloner for each group's
 * copy. The ListIndex from the source document lets long group lists be searched by group instead
 * of being read through.
 */
#include "pdf/import/LayerImport.h"

#include <map>

#include "pdf/ocg/Group.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

LayerImport::LayerImport(const PDFDoc& source) : m_groups(source.GetOCGs()), m_config(source.GetOCGConfig()) {
  // Without a configuration the groups count as absent. m_known then stays unset, so each use of
  // it has to sit behind a check of m_groups, or of m_used, which stays empty.
  if (!m_config) m_groups = nullptr;
  if (!m_groups) return;
  m_lists = ListIndex::Of(source);
  m_known = &m_lists->GetPlaces(*m_groups, [](Obj& group, const ListIndex::Add& add) { add(&group); });
}

// Pages are never entered: a link to another one is no use of what that one shows.
bool LayerImport::Enter(SDF::Indirect& object) {
  // A group is noted but not entered. This comes before the m_seen test, which ends cycles and
  // keeps shared objects from being walked twice.
  if (m_known->contains(&object)) {
    m_used.insert(&object);
    return false;
  }
  return !object.IsFree() && !SDF::HasName(&object, N::Type, N::Page) && !SDF::HasName(&object, N::Type, N::Pages) &&
         m_seen.insert(&object).second;
}

void LayerImport::AddUser(Obj* object) {
  if (m_groups && object) object->Accept(*this);
}

void LayerImport::Exclude(SDF::ImportExclusions& excluded) const {
  if (m_groups)
    excluded.tests.push_back(
        [this](const Obj& object) { return m_known->contains(&object) && !m_used.contains(&object); });
}

namespace {

using GroupMap = std::map<const Obj*, Obj*>;  // from a group to its copy

// Bounds the recursion through nested lists, which in a damaged file may contain themselves.
constexpr int kDeepest = 50;

// The groups that an element of a list stands for, itself or through the lists in it; null for a label.
void AddGroupsOf(Obj& element, const ListIndex::Places& known, const ListIndex::Add& add, int depth = 0) {
  // Groups in nested lists are filed under the place of the outermost element. Labels matter at
  // the top level only: Copy takes those further down along with the list around them.
  if (known.contains(&element))
    add(&element);
  else if (element.IsArray() && depth < kDeepest)
    for (size_t i = 0; i < element.Size(); ++i) AddGroupsOf(*element.GetAt(i), known, add, depth + 1);
  else if (element.IsString() && depth == 0)
    add(nullptr);
}

// Copies group lists, keeping the groups in the given map and replacing each with its copy. It
// holds references, so the index and both maps must outlive it.
class ListCopier {
public:
  // The keys start with null, the key that labels are filed under, so that a search by place finds
  // the labels as well as the groups.
  ListCopier(ListIndex& lists, const ListIndex::Places& known, const GroupMap& groups)
      : m_lists(lists), m_known(known), m_groups(groups), m_keys{nullptr} {
    for (const auto& [group, copy] : groups) m_keys.push_back(group);
  }

  // A copy of a list of groups, which may hold labels and lists of its own. What holds no group is left out.
  SDF::ObjHolder Copy(const Obj& list, int depth = 0) const {
    auto copy = std::make_unique<SDF::Array>();
    bool has_group = false;
    // Groups that are not in the map are dropped. If only g1 is copied, [(A) g1 [(B) g2]] becomes
    // [(A) g1']: the inner list has a label but no group, so it comes back null.
    auto add = [&](const Obj& element) {
      if (const auto found = m_groups.find(&element); found != m_groups.end()) {
        copy->PushBack(found->second);
        has_group = true;
      } else if (element.IsArray() && depth < kDeepest) {
        if (SDF::ObjHolder part = Copy(element, depth + 1)) {
          copy->PushBack(part.release());
          has_group = true;
        }
      } else if (element.IsString()) {
        // The label itself is cloned, not a reference to it, which would point into the source.
        copy->PushBack(element.GetDirect()->Clone());
      }
    };
    // Short lists, and those with fewer elements than there are keys, are read through. For others
    // the index names the places that matter, and `add` treats those the same way.
    if (list.Size() < ListIndex::kLong || list.Size() < m_keys.size()) {
      for (size_t i = 0; i < list.Size(); ++i) add(*list.GetAt(i));
    } else {
      const auto add_keys = [&](Obj& element, const ListIndex::Add& found) { AddGroupsOf(element, m_known, found); };
      for (uint32_t place : FindPlaces(m_lists.GetPlaces(list, add_keys), m_keys)) add(*list.GetAt(place));
    }
    return SDF::ObjHolder(has_group ? std::move(copy) : nullptr);
  }

private:
  ListIndex& m_lists;
  const ListIndex::Places& m_known;
  const GroupMap& m_groups;
  std::vector<const Obj*> m_keys;
};

void AppendGroupList(const Obj& source, Obj& destination, SDF::Key key, const ListCopier& lists) {
  const Obj* list = SDF::FindArray(&source, key);
  const SDF::ObjHolder copy = list ? lists.Copy(*list) : nullptr;
  // The destination's list is created only once there is something to append.
  for (size_t i = 0; copy && i < copy->Size(); ++i)
    SDF::GetOrCreateArray(destination, key).PushBackCopy(*copy->GetAt(i));
}

// /AS tells for which events the usage of which groups decides whether they show.
void AppendUsages(const Obj& source, Obj& destination, const ListCopier& lists, SDF::ImportObjClonerBase& cloner) {
  const Obj* usages = SDF::FindArray(&source, N::AS);
  for (size_t i = 0; usages && i < usages->Size(); ++i) {
    const Obj* usage = usages->GetAt(i);
    const Obj* list = SDF::FindArray(usage, N::OCGs);
    SDF::ObjHolder copy = list ? lists.Copy(*list) : nullptr;
    // A usage that concerns none of the copied groups is left out as a whole.
    if (!copy) continue;
    Obj* added = SDF::GetOrCreateArray(destination, N::AS).PushBackDict();
    added->Put(N::OCGs, std::move(copy));
    for (SDF::Key key : {N::Event, N::Category})
      if (Obj* value = usage->FindObj(key)) added->Put(key, cloner.CloneObj(nullptr, *value->GetDirect()));
  }
}

}  // namespace

void LayerImport::Merge(PDFDoc& destination, SDF::ImportObjClonerBase& cloner) const {
  // Leaves a destination without layer settings as it is when no layer is used.
  if (m_used.empty()) return;
  Obj& properties = OCG::GetOrMakeProperties(destination.GetDocument());
  Obj& all_groups = SDF::GetOrCreateArray(properties, N::OCGs);
  Obj& config = SDF::GetOrCreateDict(properties, N::D);
  GroupMap added;
  std::vector<const Obj*> in_order;  // as the document lists them: addresses differ from run to run
  for (uint32_t place : FindPlaces(*m_known, m_used)) {
    const Obj* group = m_groups->GetAt(place);
    Obj* copy = cloner.FindClone(*group);
    // Skips groups that were not cloned, that the destination already lists, or that the source
    // lists twice. As these stay out of `added`, the lists below don't repeat them.
    if (!copy || all_groups.GetObjIndex(copy) != SIZE_MAX || !added.emplace(group, copy).second) continue;
    all_groups.PushBack(copy);
    in_order.push_back(group);
  }
  for (const Obj* group : in_order) {
    const bool is_on = OCG::Group(const_cast<Obj*>(group)).GetInitialState(OCG::Config(m_config));
    OCG::Group shown(added.at(group));
    // The two configurations may have different defaults, so the state is written only where the
    // destination would show the group differently.
    if (shown.GetInitialState(OCG::Config(&config)) != is_on) shown.SetInitialState(OCG::Config(&config), is_on);
  }
  // Made after `added` is complete, because the constructor takes its keys from that map.
  const ListCopier lists(*m_lists, *m_known, added);
  for (SDF::Key list : {N::Order, N::RBGroups, N::Locked}) AppendGroupList(*m_config, config, list, lists);
  AppendUsages(*m_config, config, lists, cloner);
}

}  // namespace qox::PDF
