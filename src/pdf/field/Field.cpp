#include "pdf/field/Field.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "pdf/doc/Action.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/RectArray.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// The bits of /Ff, in the order of the flags. They count from 1.
constexpr uint8_t kFlagBits[] = {1, 2, 3, 17, 16, 15, 26, 13, 14, 21, 23, 24, 25, 26, 18, 19, 20, 22, 27};

bool HasFT(Obj* node) { return acroforms::FindInheritableAttribute(node, N::FT); }

// A flag of its own, whose bit says the opposite.
bool IsInverted(Field::Flag flag) { return flag == Field::e_toggle_to_off; }

uint32_t GetFlagWord(Obj* field) {
  const Obj* word = acroforms::FindInheritableAttribute(field, N::Ff);
  return word ? static_cast<uint32_t>(static_cast<int64_t>(word->GetNumber())) : 0;
}

// A damaged name counts as an empty one: it must not hide the other fields from who looks for theirs.
UString GetNameText(const Obj& name) { return name.IsString() ? name.GetAsPDFText() : UString(); }

}  // namespace

Obj* acroforms::FindInheritableAttribute(Obj*& node, SDF::Key key) {
  QOX_REQUIRE_AS("node", node, "Field is not valid.");
  std::set<const Obj*> visited;
  for (Obj* current = node; current && visited.insert(current).second; current = SDF::FindDict(current, N::Parent)) {
    if (Obj* found = current->FindObj(key)) {
      node = current;
      return found;
    }
  }
  return nullptr;
}

bool Field::IsValid() const { return mp_leaf_node && !mp_leaf_node->IsFree() && HasFT(mp_leaf_node); }
bool Field::IsAnnot() const { return SDF::HasName(mp_leaf_node, N::Subtype, N::Widget); }

Field::Type Field::GetType() const {
  Obj* node = mp_leaf_node;
  const Obj* type = acroforms::FindInheritableAttribute(node, N::FT);
  if (!type)
    throw FieldTypeException("o != NULL", __LINE__, "PDF/Field", "qox::PDF::Field::GetType",
                             "Required field attribute (/FT) not found", 0);
  return GetTypeFromFT(*type);
}

Field::Type Field::GetTypeFromFT(const Obj& type) const {
  const std::string_view name = type.GetName();
  if (name == "Btn") return GetFlag(e_pushbutton_flag) ? e_button : GetFlag(e_radio_flag) ? e_radio : e_check;
  return name == "Tx" ? e_text : name == "Ch" ? e_choice : name == "Sig" ? e_signature : e_null;
}

Field Field::ResolveFieldDict() const {
  if (!mp_leaf_node || SDF::FindLive(mp_leaf_node, N::T)) return *this;
  Obj* const parent = SDF::FindDict(mp_leaf_node, N::Parent);
  const bool is_nameless = !parent && IsValid() && mp_leaf_node->FindObj(N::FT);  // but a field all the same
  return is_nameless ? *this : Field(parent);
}

Field Field::RequireField(const char* message) const {
  const Field actual_field = ResolveFieldDict();
  QOX_REQUIRE_AS("actual_field.IsValid()", actual_field.IsValid(), "%s", message);
  return actual_field;
}

bool Field::GetFlag(Flag flag) const {
  const Field field = RequireField("GetFlag cannot be called on an invalid field.");
  if (flag >= std::size(kFlagBits)) return false;
  const bool bit = GetFlagWord(field.mp_leaf_node) >> (kFlagBits[flag] - 1) & 1;
  return bit != IsInverted(flag);
}

void Field::SetFlag(Flag flag, bool on) {
  const Field field = RequireField("SetFlag cannot be called on an invalid field.");
  if (flag >= std::size(kFlagBits)) return;
  const uint32_t mask = 1u << (kFlagBits[flag] - 1);
  const uint32_t others = GetFlagWord(field.mp_leaf_node) & ~mask;
  TakeFromWidgets(N::Ff).PutNumber(N::Ff, on != IsInverted(flag) ? others | mask : others);
}

Obj* Field::FindNamedNode() const {
  std::set<const Obj*> visited;
  Obj* node = mp_leaf_node;
  while (node && !SDF::FindLive(node, N::T))
    node = visited.insert(node).second ? SDF::FindDict(node, N::Parent) : nullptr;
  return node;
}

Obj& Field::TakeFromWidgets(SDF::Key key) {
  Obj* field = FindNamedNode();
  QOX_REQUIRE(field, "The dictionary does not contain required key: Parent");
  for (Obj* node = mp_leaf_node; node != field; node = node->FindObj(N::Parent)) node->Erase(key);
  return *field;
}

Obj* Field::FindAttribute(SDF::Key key) const {
  const Field field = ResolveFieldDict();
  Obj* node = field.mp_leaf_node;
  return field.IsValid() ? acroforms::FindInheritableAttribute(node, key) : nullptr;
}

Obj* Field::GetForm() const {
  SDF::Document* const doc = mp_leaf_node ? mp_leaf_node->GetDoc() : nullptr;
  return doc ? SDF::FindDict(doc->GetRoot(), N::AcroForm) : nullptr;
}

Obj* Field::GetDefaultAppearance() const {
  Obj* node = mp_leaf_node;
  Obj* text = acroforms::FindInheritableAttribute(node, N::DA);
  if (!text) text = SDF::FindLive(GetForm(), N::DA);
  return text && text->IsString() ? text : nullptr;
}

Field::Justification Field::GetJustification() const {
  Obj* node = mp_leaf_node;
  const Obj* stored = acroforms::FindInheritableAttribute(node, N::Q);
  const double code = stored && stored->IsNumber() ? stored->GetNumber() : 0;
  return code == 1 ? e_centered : code == 2 ? e_right_justified : e_left_justified;
}

void Field::SetJustification(Justification justification) {
  TakeFromWidgets(N::Q).PutNumber(N::Q, std::min(justification, e_right_justified));
}

// Some programs write the length into the first widget only.
int32_t Field::GetMaxLen() const {
  Obj* node = ResolveFieldDict().mp_leaf_node;
  if (!node) return -1;
  const Obj* length = node->FindObj(N::MaxLen);
  const Obj* kids = SDF::FindArray(node, N::Kids);
  if (!length && kids && kids->Size() > 0) length = SDF::FindLive(kids->GetAt(0), N::MaxLen);
  if (!length) length = acroforms::FindInheritableAttribute(node, N::MaxLen);
  return length && length->IsNumber() ? static_cast<int32_t>(std::clamp(length->GetNumber(), -1., 2147483647.)) : -1;
}

void Field::SetMaxLen(int32_t length) { TakeFromWidgets(N::MaxLen).PutNumber(N::MaxLen, length); }

Obj* Field::GetTriggerAction(uint32_t event) const {
  std::set<const Obj*> visited;
  for (Obj* node = mp_leaf_node; node && visited.insert(node).second; node = SDF::FindDict(node, N::Parent))
    if (Obj* action = PDF::GetTriggerAction(node, event)) return action;
  return nullptr;
}

void Field::EraseAppearance() {
  for (Obj* widget : GetWidgets()) widget->Erase(N::AP);
}

Rect Field::GetUpdateRect() const {
  Rect all;
  bool is_first = true;
  for (const Obj* widget : GetWidgets()) {
    Rect place = SDF::RectArray(SDF::FindArray(widget, N::Rect));
    place.Normalize();
    if (is_first) all = place;
    all.AddPoint(place.x1, place.y1);
    all.AddPoint(place.x2, place.y2);
    is_first = false;
  }
  return all;
}

UString Field::GetName() const {
  UString name;
  std::set<const Obj*> used;
  Obj* node = mp_leaf_node;
  for (const Obj* part; (part = acroforms::FindInheritableAttribute(node, N::T)) && used.insert(part).second;) {
    name = used.size() == 1 ? GetNameText(*part) : GetNameText(*part) + UString(u'.') + name;
    node = SDF::FindDict(node, N::Parent);
    if (!node) break;
  }
  return name;
}

UString Field::GetPartialName() const {
  Obj* node = mp_leaf_node;
  const Obj* part = acroforms::FindInheritableAttribute(node, N::T);
  return part ? GetNameText(*part) : UString();
}

std::vector<Obj*> Field::GetWidgets() const {
  std::vector<Obj*> widgets;
  if (!IsValid()) return widgets;
  const bool is_field = mp_leaf_node->FindObj(N::T);
  if (is_field && mp_leaf_node->FindObj(N::Subtype)) widgets.push_back(mp_leaf_node);
  const Obj* kids = SDF::FindArray(is_field ? mp_leaf_node : SDF::FindDict(mp_leaf_node, N::Parent), N::Kids);
  for (size_t i = 0; kids && i < kids->Size(); ++i)
    if (Obj* kid = kids->GetAt(i); kid->IsDict() && !kid->FindObj(N::T)) widgets.push_back(kid);
  return widgets;
}

}  // namespace qox::PDF
