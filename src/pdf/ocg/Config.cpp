#include "pdf/ocg/Config.h"

#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::OCG {

using SDF::N;
using SDF::Obj;

namespace {

void PutOrErase(Obj& dict, SDF::Key key, Obj* value) {
  if (value)
    dict.PutCopy(key, *value);  // it may belong to something else
  else
    dict.Erase(key);
}

void PutArrayOrErase(Obj& dict, SDF::Key key, Obj* value) {
  if (!value || value->IsArray()) PutOrErase(dict, key, value);
}

}  // namespace

Obj& GetOrMakeProperties(SDF::Document& doc) { return SDF::GetOrCreateDict(*doc.GetRoot(), N::OCProperties); }

Config Config::Create(SDF::Document& doc, bool is_default) {
  Obj* config = doc.CreateIndirectDict();
  if (is_default) GetOrMakeProperties(doc).Put(N::D, config);
  return Config(config);
}

Obj* Config::GetOrder() const { return m_dict->FindObj(N::Order); }
void Config::SetOrder(Obj* order) { PutArrayOrErase(*m_dict, N::Order, order); }
UString Config::GetName() const { return SDF::FindText(m_dict, N::Name); }
void Config::SetName(const UString& name) { m_dict->PutText(N::Name, name); }
UString Config::GetCreator() const { return SDF::FindText(m_dict, N::Creator); }
void Config::SetCreator(const UString& creator) { m_dict->PutText(N::Creator, creator); }

const char* Config::GetInitBaseState() const {
  const Obj* state = m_dict->FindObj(N::BaseState);
  return state && state->IsName() ? state->GetName() : "ON";
}
void Config::SetInitBaseState(StringRef state) { m_dict->PutName(N::BaseState, state); }

Obj* Config::GetInitOnStates() const { return SDF::FindArray(m_dict, N::ON); }
void Config::SetInitOnStates(Obj* groups) { m_dict->Put(N::ON, groups ? groups->Clone() : nullptr); }
Obj* Config::GetInitOffStates() const { return SDF::FindArray(m_dict, N::OFF); }
void Config::SetInitOffStates(Obj* groups) { m_dict->Put(N::OFF, groups ? groups->Clone() : nullptr); }
Obj* Config::GetIntent() const { return m_dict->FindObj(N::Intent); }
void Config::SetIntent(Obj* intent) { PutOrErase(*m_dict, N::Intent, intent); }
Obj* Config::GetLockedOCGs() const { return m_dict->FindObj(N::Locked); }
void Config::SetLockedOCGs(Obj* groups) { PutOrErase(*m_dict, N::Locked, groups); }
Obj* Config::GetRBGroups() const { return m_dict->FindObj(N::RBGroups); }
void Config::SetRBGroups(Obj* groups) { PutArrayOrErase(*m_dict, N::RBGroups, groups); }

}  // namespace qox::PDF::OCG
