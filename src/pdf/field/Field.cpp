#include "pdf/field/Field.h"

#include "base/core/Exception.h"
#include "sdf/objects/Lookup.h"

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

}  // namespace

Obj* acroforms::FindInheritableAttribute(Obj*& node, SDF::Key key) {
  QOX_REQUIRE(node, "Field is not valid.");
  std::set<const Obj*> visited;
  for (Obj* current = node; current && visited.insert(current).second; current = current->FindObj(N::Parent)) {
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
  return Field(SDF::FindDict(mp_leaf_node, N::Parent));
}

Field Field::RequireField(const char* function, const char* message) const {
  const Field actual_field = ResolveFieldDict();
  if (!actual_field.IsValid()) Common::Throw("actual_field.IsValid()", __LINE__, "PDF/Field", function, "%s", message);
  return actual_field;
}

bool Field::GetFlag(Flag flag) const {
  const Field field = RequireField("qox::PDF::Field::GetFlag", "GetFlag cannot be called on an invalid field.");
  if (flag >= std::size(kFlagBits)) return false;
  const bool bit = GetFlagWord(field.mp_leaf_node) >> (kFlagBits[flag] - 1) & 1;
  return bit != IsInverted(flag);
}

void Field::SetFlag(Flag flag, bool on) {
  const Field field = RequireField("qox::PDF::Field::SetFlag", "SetFlag cannot be called on an invalid field.");
  if (flag >= std::size(kFlagBits)) return;
  const uint32_t mask = 1u << (kFlagBits[flag] - 1);
  const uint32_t others = GetFlagWord(field.mp_leaf_node) & ~mask;
  Write(N::Ff, on != IsInverted(flag) ? others | mask : others);
}

// What belongs to the field must not stand in its widgets too.
void Field::Write(SDF::Key key, double value) {
  std::set<const Obj*> visited;
  Obj* node = mp_leaf_node;
  for (; !node->FindObj(N::T) && visited.insert(node).second; node = node->Get(N::Parent).Value()) node->Erase(key);
  node->PutNumber(key, value);
}

UString Field::GetName() const {
  UString name;
  std::set<const Obj*> used;
  Obj* node = mp_leaf_node;
  for (const Obj* part; (part = acroforms::FindInheritableAttribute(node, N::T)) && used.insert(part).second;) {
    name = used.size() == 1 ? part->GetAsPDFText() : part->GetAsPDFText() + UString(u'.') + name;
    node = node->FindObj(N::Parent);
    if (!node) break;
  }
  return name;
}

UString Field::GetPartialName() const {
  Obj* node = mp_leaf_node;
  const Obj* part = acroforms::FindInheritableAttribute(node, N::T);
  return part ? part->GetAsPDFText() : UString();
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
