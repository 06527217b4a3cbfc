/*
 * Creates widgets in layers: one overload finds or makes the field by name, the next checks its
 * type and sets flags, and the innermost prepares the dictionary. None of them draws an
 * appearance, which is left to the caller.
 */
#include "forms/widgets/NewWidget.h"

#include "base/core/Exception.h"
#include "forms/widgets/WidgetText.h"
#include "pdf/field/FieldTree.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

Widget CreateWidget(SDF::Document& doc, const Rect& rect, const Field& field) {
  Obj* node = field.GetSDFObj();
  QOX_REQUIRE_AS("node", node, "Cannot create a widget with an invalid field!");
  QOX_REQUIRE(node->GetDoc() == &doc, "The field belongs to another document");
  // A field's dictionary can serve as its only widget. If it is a widget already or has Kids,
  // another node is added.
  if (node->FindObj(N::Subtype) || node->FindObj(N::Kids)) node = &acroforms::AddWidget(field);
  node->PutName(N::Type, N::Annot);
  node->PutName(N::Subtype, N::Widget);
  Widget widget(node);
  widget.SetRect(rect);
  Date now;
  now.SetCurrentTime();
  widget.SetDate(now);
  AddDefaultFormFont(doc);
  // Set only if none is inherited, so that the field's own text style isn't overridden.
  if (!acroforms::FindInheritableAttribute(node, N::DA)) node->PutString(N::DA, kDefaultTextAppearance);
  widget.SetFlag(Annot::e_print, true);
  return widget;
}

Widget CreateWidget(SDF::Document& doc, const Rect& rect, const Field& field, const WidgetKind& kind) {
  // Checked before anything is created, so a wrong type leaves the field as it was.
  QOX_REQUIRE(field.GetType() == kind.type, kind.wrong_type_error);
  const Widget widget = CreateWidget(doc, rect, field);
  // The flag belongs to the field, so this decides for its other widgets, too.
  if (kind.type == Field::e_choice) widget.GetField().SetFlag(Field::e_combo, kind.is_combo);
  if (kind.type == Field::e_signature) Widget(widget).SetFlag(Annot::e_locked, true);
  return widget;
}

Widget CreateWidget(SDF::Document& doc, const Rect& rect, const UString& name, const WidgetKind& kind) {
  const Field field = acroforms::CreateField(doc, name.Empty() ? MakeFieldName(doc, kind) : name, kind.type);
  if (kind.type == Field::e_check && !GetFieldValue(field)) SetFieldValue(field, false);  // it may be there already
  return CreateWidget(doc, rect, field, kind);
}

UString MakeFieldName(SDF::Document& doc, const WidgetKind& kind) {
  auto& fields = doc.Part<acroforms::FieldTree>();
  // The count is just a starting point: if it is 2, Text3 is tried first, then Text4 if that is
  // taken.
  for (size_t number = fields.CountNumbered(kind.name) + 1;; ++number) {
    const UString name{StringRef(kind.name + std::to_string(number))};
    UString remaining;
    if (!fields.FindDeepest(name, remaining)) return name;
  }
}

}  // namespace qox::PDF
