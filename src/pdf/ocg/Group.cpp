#include "pdf/ocg/Group.h"

#include <string_view>

#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::OCG {

using SDF::N;
using SDF::Obj;

namespace {

bool Contains(const Obj* groups, const Obj* group) {
  return groups && groups->IsArray() && groups->GetObjIndex(group) != SIZE_MAX;
}

void Append(Obj& config, SDF::Key key, Obj* group) {
  Obj* groups = config.FindObj(key);
  if (!groups || !groups->IsArray()) groups = config.PutArray(key);
  if (!Contains(groups, group)) groups->PushBack(group);
}

void EraseFirst(Obj* groups, const Obj* group) {
  if (Contains(groups, group)) groups->EraseAt(groups->GetObjIndex(group));
}

}  // namespace

Group Group::Create(SDF::Document& doc, const UString& name) {
  Obj* group = doc.CreateIndirectDict();
  group->PutName(N::Type, N::OCG);
  group->PutText(N::Name, name);
  Obj& properties = GetOrMakeProperties(doc);
  Obj* groups = properties.FindObj(N::OCGs);
  if (!groups) groups = properties.PutArray(N::OCGs);
  groups->PushBack(group);
  return Group(group);
}

bool Group::IsValid() const {
  if (!m_dict || m_dict->IsFree() || !m_dict->IsDict() || !m_dict->GetDoc()) return false;
  const Obj* properties = m_dict->RequireDoc().GetRoot()->FindObj(N::OCProperties);
  return properties && properties->IsDict() && Contains(properties->FindObj(N::OCGs), m_dict);
}

UString Group::GetName() const { return SDF::FindText(m_dict, N::Name); }
void Group::SetName(const UString& name) { m_dict->PutText(N::Name, name); }

Obj* Group::GetIntent() const { return m_dict->FindObj(N::Intent); }
void Group::SetIntent(Obj* intent) {
  if (intent)
    m_dict->PutCopy(N::Intent, *intent);
  else
    m_dict->Erase(N::Intent);
}

bool Group::HasUsage() const {
  const Obj* usage = IsValid() ? m_dict->FindObj(N::Usage) : nullptr;
  return usage && usage->IsDict() && usage->Size() != 0;
}
Obj* Group::GetUsage(SDF::Key category) const {
  return HasUsage() ? m_dict->FindObj(N::Usage)->FindObj(category) : nullptr;
}

bool Group::GetInitialState(const Config& config) const {
  return std::string_view(config.GetInitBaseState()) == "OFF" ? Contains(config.GetInitOnStates(), m_dict)
                                                              : !Contains(config.GetInitOffStates(), m_dict);
}

void Group::SetInitialState(const Config& config, bool on) {
  Append(*config.GetSDFObj(), on ? N::ON : N::OFF, m_dict);
  EraseFirst(on ? config.GetInitOffStates() : config.GetInitOnStates(), m_dict);
}

bool Group::IsLocked(const Config& config) const { return Contains(config.GetLockedOCGs(), m_dict); }

void Group::SetLocked(const Config& config, bool locked) {
  if (locked) return Append(*config.GetSDFObj(), N::Locked, m_dict);
  while (IsLocked(config)) EraseFirst(config.GetLockedOCGs(), m_dict);
}

}  // namespace qox::PDF::OCG
