// The appearances of annotations: /AP has a form for each state, or a dictionary of forms by name.
#include "base/core/Exception.h"
#include "pdf/annot/Annot.h"
#include "pdf/field/FieldValue.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr N kStateKeys[] = {N::N, N::R, N::D};
// The index is held inside the table: a state above e_down gets the key of e_down.
N GetKey(Annot::State state) { return kStateKeys[std::min<uint32_t>(state, Annot::e_down)]; }

Obj* FindState(const Obj& annot, Annot::State state) {
  const Obj* const appearances = annot.FindObj(N::AP);
  return appearances ? appearances->FindObj(GetKey(state)) : nullptr;
}

// What the field's value makes of a check box; empty when it has no say.
std::string GetCheckedState(Obj& annot) {
  // The value may stand in a parent of the field, so /V is searched as an inheritable attribute.
  // If the on state is "Yes", a /V of Yes gives "Yes" and any other name or string gives "Off". An
  // empty result sends GetAppearance on to /AS.
  const Field field(&annot);
  if (!field.IsAnnot() || !field.ResolveFieldDict().IsValid() || field.GetType() != Field::e_check) return {};
  Obj* node = &annot;
  const Obj* const value = acroforms::FindInheritableAttribute(node, N::V);
  if (!value || !(value->IsName() || value->IsString())) return {};
  const char* const on = FindOnState(&annot);
  return on && value->GetUTF8String() == on ? on : "Off";
}

}  // namespace

// In a dictionary of forms the order is: the name asked for, the check box's value, /AS, then the
// first entry. A name that isn't there gives null, with no second choice. A single form has no
// names, so it is returned only when none is asked for.
Obj* Annot::GetAppearance(State state, const char* name) const {
  const Obj& dict = Dict();
  Obj* const appearance = FindState(dict, state);
  if (!appearance || !appearance->IsDict()) return name ? nullptr : appearance;
  if (name) return appearance->FindObj(name);
  if (const std::string checked = GetCheckedState(*m_dict); !checked.empty()) return appearance->FindObj(checked);
  if (const char* const active = GetActiveAppearanceState()) return appearance->FindObj(active);
  return appearance->Size() ? appearance->DictBegin().Value() : nullptr;
}

// A name counts only where the state has a dictionary or nothing yet. A single form that is
// already there is replaced as a whole, and without a name so is a dictionary with all its forms.
void Annot::SetAppearance(Obj& form, State state, const char* name) {
  Obj& appearances = SDF::GetOrCreateDict(Dict(), N::AP);
  const N key = GetKey(state);
  if (name && (!appearances.FindObj(key) || appearances.FindObj(key)->IsDict()))
    SDF::GetOrCreateDict(appearances, key).PutCopy(name, form);
  else
    appearances.PutCopy(key, form);
}

// From a dictionary only a named form is taken; without a name it stays as it is. A single form
// goes whatever the name.
void Annot::RemoveAppearance(State state, const char* name) {
  Obj* const appearance = FindState(Dict(), state);
  if (!appearance) return;
  if (appearance->IsDict() && name)
    appearance->Erase(name);
  else if (appearance->IsStream())
    m_dict->FindObj(N::AP)->Erase(GetKey(state));
}

const char* Annot::GetActiveAppearanceState() const {
  const Obj* const name = SDF::FindLive(&Dict(), N::AS);
  return name ? name->GetName() : nullptr;
}
void Annot::SetActiveAppearanceState(StringRef name) { Dict().PutName(N::AS, name); }

// Stricter than GetAppearance: only /N counts, and a dictionary needs an /AS that leads to a
// stream. Nothing else is tried, so the result may be null although there are forms.
Obj* Annot::FindAppearance() const {
  Obj* const normal = SDF::FindLive(SDF::FindDict(m_dict, N::AP), N::N);
  if (!normal || normal->IsStream()) return normal;
  const Obj* const state = SDF::FindName(m_dict, N::AS);
  Obj* const chosen = state ? SDF::FindLive(normal, state->GetName()) : nullptr;
  return chosen && chosen->IsStream() ? chosen : nullptr;
}

bool Annot::IsShown(bool in_print) const {
  if (!IsValid() || Is(e_popup) || SDF::FindLive(m_dict, "removed")) return false;
  if (Is(e_text) && SDF::FindLive(m_dict, N::IRT)) return false;  // a reply
  // Paper and screen ask different flags: with both e_print and e_no_view an annotation is printed
  // but not seen on screen. e_hidden rules out both.
  return !GetFlag(e_hidden) && (in_print ? GetFlag(e_print) : !GetFlag(e_no_view));
}

}  // namespace qox::PDF
