#include "pdf/field/FieldMerge.h"

#include "pdf/field/FieldTree.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// What a widget of a field leaves to it. It keeps its own scripts and its font.
constexpr const char* kOfFields[] = {"T",  "FT", "Ff", "V",  "DV", "Q",  "Opt",  "MaxLen",
                                     "TU", "TM", "I",  "DS", "RV", "TI", "Lock", "SV"};

bool IsEmpty(const Obj* value) { return !value || value->IsNull() || (value->IsString() && value->Size() == 0); }

// A direct one would be deleted with the list that it leaves.
Obj& MakeIndirect(Obj& widget) {
  return widget.GetIndirect() == &widget ? widget : *widget.RequireDoc().AddObj(widget.Clone());
}

}  // namespace

Obj* FindSiblings(const Obj& node) {
  if (const Obj* parent = SDF::FindDict(&node, N::Parent)) return SDF::FindArray(parent, N::Kids);
  return SDF::FindArray(Field(const_cast<Obj*>(&node)).GetForm(), N::Fields);
}

void UnlinkField(Obj& node) {
  for (Obj* current = &node; current;) {
    Obj* siblings = FindSiblings(*current);
    const size_t index = siblings ? siblings->GetObjIndex(current) : SIZE_MAX;
    if (index == SIZE_MAX) return;
    Obj* const parent = SDF::FindDict(current, N::Parent);
    siblings->EraseAt(index);  // deletes a direct node
    current = siblings->Size() == 0 ? parent : nullptr;
  }
}

Obj& MoveWidgets(Obj& node, Obj& field) {
  std::vector<Obj*> widgets{&node};
  if (node.FindObj(N::Kids)) widgets = Field(&node).GetWidgets();
  for (Obj*& widget : widgets) widget = &MakeIndirect(*widget);
  acroforms::ReplaceInCalculationOrder(node, field);
  UnlinkField(node);
  Obj& kids = SDF::GetOrCreateArray(field, N::Kids);
  for (Obj* widget : widgets) {
    for (const char* const key : kOfFields) widget->Erase(key);
    widget->Put(N::Parent, &field);
    kids.PushBack(widget);
  }
  return widgets.empty() ? field : *widgets.front();
}

void MergeField(Field field, Obj& other, bool overwrites) {
  const Field named = field.ResolveFieldDict();
  QOX_REQUIRE(named.GetSDFObj() && named.GetSDFObj()->IsIndirect(), "corrupt forms");
  Obj* target = named.GetSDFObj();
  if (target == &other) return;
  if (!target->FindObj(N::Kids) && target->FindObj(N::Subtype)) target = &acroforms::SplitWidgetFromField(*target);
  for (const char* const key : kOfFields) {
    const std::string_view name = key;
    const Obj* const value = name == "T" ? nullptr : other.FindObj(key);
    const bool is_missing = (name == "V" || name == "DV") && IsEmpty(target->FindObj(key));
    if (value && (overwrites || is_missing)) target->PutCopy(key, *value);
  }
  MoveWidgets(other, *target);
}

}  // namespace qox::PDF
