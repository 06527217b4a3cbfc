#include "pdf/field/FieldRename.h"

#include "pdf/field/FieldMerge.h"
#include "pdf/field/FieldTree.h"
#include "pdf/field/FieldValue.h"
#include "pdf/field/XfaValues.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr N kInherited[] = {N::FT, N::Ff, N::V, N::DV, N::AA, N::DA, N::Q, N::Opt, N::MaxLen};

// A value that a widget has besides its field's doesn't count.
void KeepInherited(Obj& node) {
  for (const N key : {N::V, N::DV}) Field(&node).TakeFromWidgets(key);
  for (const N key : kInherited) {
    Obj* above = &node;
    const Obj* value = acroforms::FindInheritableAttribute(above, key);
    if (value && above != &node) node.PutCopy(key, *value);
  }
}

// The field takes the place of a node that was made for it.
void TakePlace(Obj& field, Obj& made) {
  Obj* siblings = FindSiblings(made);
  siblings->Replace(siblings->GetObjIndex(&made), &field);
  field.PutCopy(N::T, *made.FindObj(N::T));
  if (const Obj* parent = made.FindObj(N::Parent))
    field.PutCopy(N::Parent, *parent);
  else
    field.Erase(N::Parent);
  made.RequireDoc().FreeObj(*made.GetIndirect());
}

// The widgets become some of a field that was there. `place` is that field, or a new widget of it.
Field Join(Field field, Obj& place) {
  Obj* target = &place;
  if (!place.FindObj(N::T)) {
    target = SDF::FindDict(&place, N::Parent);
    Obj* widgets = SDF::FindArray(target, N::Kids);
    widgets->EraseAt(widgets->GetObjIndex(&place));
    place.RequireDoc().FreeObj(*place.GetIndirect());
  }
  const bool is_group = field.GetSDFObj()->FindObj(N::Kids);
  const Obj* old_value = GetFieldValue(field);
  const SDF::ObjHolder value(old_value ? old_value->Clone() : nullptr);
  Obj& widget = MoveWidgets(*field.GetSDFObj(), *target);
  if (value) SetFieldValue(Field(target), value.get());
  return Field(is_group ? target : &widget);
}

}  // namespace

Field RenameField(Field field, const UString& name) {
  Obj* node = field.GetSDFObj();
  const Obj* siblings = node && node->IsIndirect() ? FindSiblings(*node) : nullptr;
  QOX_REQUIRE(siblings && siblings->GetObjIndex(node) != SIZE_MAX && field.FindNamedNode(), "corrupt forms");
  const UString old_name = field.GetName();
  if (name == old_name) return field;
  CommitXfaValues(node->RequireDoc());
  QOX_REQUIRE(!name.Body().starts_with(old_name.Body() + u'.'), "A field can't be below itself");
  auto& tree = node->RequireDoc().Part<acroforms::FieldTree>();
  UString remaining;
  const Field existing(tree.FindDeepest(name, remaining));
  const bool joins = existing.GetSDFObj() && remaining.Empty();
  QOX_REQUIRE(!joins || !existing.IsValid() || existing.GetType() == field.GetType(),
              "An existing field with the same name has a different type");
  bool joins_other;
  Obj& place = *tree.Create(name, field.GetType(), joins_other).GetSDFObj();
  if (joins) {
    tree.Forget();
    return Join(field, place);
  }
  KeepInherited(*node);
  UnlinkField(*node);
  tree.Remove(*node);
  tree.Replace(place, *node);
  TakePlace(*node, place);
  return field;
}

}  // namespace qox::PDF
