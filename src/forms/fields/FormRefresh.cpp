#include "forms/fields/FormRefresh.h"

#include <map>
#include <unordered_set>

#include "base/core/Exception.h"
#include "forms/fields/FieldAppearance.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldMerge.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kNeedAppearances[] = "NeedAppearances";

// An appearance that shows the value already may stay: a new one would replace its maker's font, places and shapes.
enum class Old : bool { redraw, keep };

bool IsEmpty(const Obj* value) { return !value || value->Size() == 0 || value->IsName(kOffState); }

// A widget's own value belongs to its field, unless that has got one from another widget.
void RaiseValue(Obj& widget) {
  Obj* const field = SDF::FindDict(&widget, N::Parent);
  const Obj* const value = widget.FindObj(N::V);
  if (!field || !value || widget.FindObj(N::T)) return;
  const Obj* const kids = SDF::FindArray(field, N::Kids);  // null when the widget names another field than it is below
  const bool is_only_one = kids && kids->Size() == 1;
  if (!IsEmpty(value) && (is_only_one || IsEmpty(field->FindObj(N::V)))) field->PutCopy(N::V, *value);
  widget.Erase(N::V);
}

// Programs that ask for new appearances often leave the states of buttons to others, too.
void SwitchByValue(const Field& field) {
  const Field::Type type = field.GetType();
  const Obj* const value = type == Field::e_check || type == Field::e_radio ? GetFieldValue(field) : nullptr;
  if (!value || !value->IsName()) return;
  if (value->IsName(kOffState) || HasState(field, GetValueText(field, value))) SetFieldValue(field, value);
}

bool IsWidget(Obj& node) { return Field(&node).IsValid() && Field(&node).IsAnnot(); }

bool IsUpToDate(Obj& node) {
  switch (Field(&node).GetType()) {
    case Field::e_button:  // it has no value
      return Annot(&node).GetAppearance();
    case Field::e_check:
    case Field::e_radio:
      return FindOnState(&node);
    case Field::e_text:
    case Field::e_choice:
      return ShowsValue(Widget(&node));
    default:
      return true;
  }
}

void ShowValue(Obj& node) try {
  if (IsWidget(node) && !IsUpToDate(node)) RefreshAppearance(Annot(&node));
} catch (const Common::Exception&) {  // the others still get theirs
}

void RefreshOne(Obj& node, Old old) try {
  if (!IsWidget(node)) return;
  RaiseValue(node);
  SwitchByValue(Field(&node));
  if (old == Old::redraw || !IsUpToDate(node)) return RefreshAppearance(Annot(&node));
  ChooseAppearance(node);
} catch (const Common::Exception&) {
}

void MergeInto(Field main, Obj& other) try {
  if (main.GetType() == Field(&other).GetType()) MergeField(main, other, false);
} catch (const Common::Exception&) {
}

void RefreshAll(const PDFDoc& doc, Old old) {
  std::map<UString, Obj*> main_fields;
  std::vector<std::pair<Obj*, Obj*>> doubles;  // a field and another one of its name
  for (FieldIterator at(doc.GetAcroForm()); !at.AtEnd(); at.Next()) {
    const Field field = at.Current().ResolveFieldDict();
    if (!field.GetSDFObj()) continue;
    Obj* const main = main_fields.try_emplace(field.GetName(), field.GetSDFObj()).first->second;
    if (main != field.GetSDFObj() && (doubles.empty() || doubles.back().second != field.GetSDFObj()))
      doubles.emplace_back(main, field.GetSDFObj());
  }
  for (const auto& [main, other] : doubles) MergeInto(Field(main), *other);
  std::vector<Obj*> nodes;  // as they are now: direct ones have moved
  for (FieldIterator at(doc.GetAcroForm()); !at.AtEnd(); at.Next()) nodes.push_back(at.Current().GetSDFObj());
  for (Obj* const node : nodes) RefreshOne(*node, old);
}

bool IsSigned(const PDFDoc& doc) {
  for (FieldIterator at(doc.GetAcroForm()); !at.AtEnd(); at.Next()) {
    const Field field = at.GetNamedField();
    const Obj* const type = field.FindAttribute(N::FT);
    const Obj* const value = type && type->IsName("Sig") ? field.FindAttribute(N::V) : nullptr;
    if (value && value->IsDict()) return true;
  }
  return false;
}

// A signature covers the appearances that the file has. So new ones are for the eye only: the next update leaves the
// objects as they are in the file, unless somebody changes them.
void ShowNewAppearances(const PDFDoc& doc) {
  SDF::XRefTable& objects = doc.GetDocument().xref;
  const uint64_t known = objects.GetSize();
  std::unordered_set<const SDF::Indirect*> modified;  // before
  for (const SDF::Indirect* const object : objects.ModifiedEntries())
    if (object->IsDirty()) modified.insert(object);
  for (FieldIterator at(doc.GetAcroForm()); !at.AtEnd(); at.Next()) ShowValue(*at.Current().GetSDFObj());
  for (SDF::Indirect* const object : objects.ModifiedEntries())
    if (object->GetNumber() < known && !modified.contains(object)) object->ClearDirty();
  objects.TakeAsShown(known);
}

}  // namespace

void RefreshFieldAppearances(const PDFDoc& doc) { RefreshAll(doc, Old::redraw); }
void ShowFieldValues(const PDFDoc& doc) { RefreshAll(doc, Old::keep); }

void RefreshNeedAppearances(const PDFDoc& doc) {
  Obj* const form = SDF::FindDict(doc.GetRoot(), N::AcroForm);
  const Obj* const needs = SDF::FindLive(form, kNeedAppearances);
  if (!needs || !needs->IsBool() || !needs->GetBool()) return;
  if (IsSigned(doc)) return ShowNewAppearances(doc);
  ShowFieldValues(doc);
  form->PutBool(kNeedAppearances, false);
}

}  // namespace qox::PDF
