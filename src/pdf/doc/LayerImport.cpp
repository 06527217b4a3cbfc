#include "pdf/doc/LayerImport.h"

#include <map>

#include "pdf/ocg/Group.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

LayerImport::LayerImport(const PDFDoc& source) : m_groups(source.GetOCGs()), m_config(source.GetOCGConfig()) {
  if (!m_config) m_groups = nullptr;
  for (size_t i = 0; m_groups && i < m_groups->Size(); ++i) m_known.insert(m_groups->GetAt(i));
}

// Pages are never entered: a link to another one is no use of what that one shows.
bool LayerImport::Enter(SDF::Indirect& object) {
  if (m_known.contains(&object)) {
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
  for (const Obj* group : m_known)
    if (!m_used.contains(group)) excluded.objects.insert(group);
}

namespace {

using GroupMap = std::map<const Obj*, Obj*>;  // from a group to its copy

// A copy of a list of groups, which may hold labels and lists of its own. What holds no group is left out.
SDF::ObjHolder CopyGroupList(const Obj& list, const GroupMap& groups, int depth = 0) {
  constexpr int kDeepest = 50;
  auto copy = std::make_unique<SDF::Array>();
  bool has_group = false;
  for (size_t i = 0; i < list.Size(); ++i) {
    const Obj& element = *list.GetAt(i);
    if (const auto found = groups.find(&element); found != groups.end()) {
      copy->PushBack(found->second);
      has_group = true;
    } else if (element.IsArray() && depth < kDeepest) {
      if (SDF::ObjHolder part = CopyGroupList(element, groups, depth + 1)) {
        copy->PushBack(part.release());
        has_group = true;
      }
    } else if (element.IsString()) {
      copy->PushBack(element.GetDirect()->Clone());
    }
  }
  return SDF::ObjHolder(has_group ? copy.release() : nullptr);
}

void AppendGroupList(const Obj& source, Obj& destination, SDF::Key key, const GroupMap& groups) {
  const Obj* list = SDF::FindArray(&source, key);
  const SDF::ObjHolder copy = list ? CopyGroupList(*list, groups) : nullptr;
  for (size_t i = 0; copy && i < copy->Size(); ++i)
    SDF::GetOrCreateArray(destination, key).PushBackCopy(*copy->GetAt(i));
}

// For which events the usage of which groups decides.
void AppendUsages(const Obj& source, Obj& destination, const GroupMap& groups, SDF::ImportObjClonerBase& cloner) {
  const Obj* usages = SDF::FindArray(&source, N::AS);
  for (size_t i = 0; usages && i < usages->Size(); ++i) {
    const Obj* usage = usages->GetAt(i);
    const Obj* list = SDF::FindArray(usage, N::OCGs);
    SDF::ObjHolder copy = list ? CopyGroupList(*list, groups) : nullptr;
    if (!copy) continue;
    Obj* added = SDF::GetOrCreateArray(destination, N::AS).PushBackDict();
    added->Put(N::OCGs, copy.release());
    for (SDF::Key key : {N::Event, N::Category})
      if (Obj* value = usage->FindObj(key)) added->Put(key, cloner.CloneObj(nullptr, *value->GetDirect()));
  }
}

}  // namespace

void LayerImport::Merge(PDFDoc& destination, SDF::ImportObjClonerBase& cloner) const {
  if (m_used.empty()) return;
  Obj& properties = OCG::GetOrMakeProperties(destination.GetImpl());
  Obj& all_groups = SDF::GetOrCreateArray(properties, N::OCGs);
  Obj& config = SDF::GetOrCreateDict(properties, N::D);
  GroupMap added;
  for (size_t i = 0; i < m_groups->Size(); ++i) {
    const Obj* group = m_groups->GetAt(i);
    Obj* copy = m_used.contains(group) ? cloner.FindClone(*group) : nullptr;
    if (copy && all_groups.GetObjIndex(copy) == SIZE_MAX && added.emplace(group, copy).second)
      all_groups.PushBack(copy);
  }
  for (const auto& [group, copy] : added) {
    const bool is_on = OCG::Group(const_cast<Obj*>(group)).GetInitialState(OCG::Config(m_config));
    OCG::Group shown(copy);
    if (shown.GetInitialState(OCG::Config(&config)) != is_on) shown.SetInitialState(OCG::Config(&config), is_on);
  }
  for (SDF::Key list : {N::Order, N::RBGroups, N::Locked}) AppendGroupList(*m_config, config, list, added);
  AppendUsages(*m_config, config, added, cloner);
}

}  // namespace qox::PDF
