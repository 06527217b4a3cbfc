/*
 * Manages the buttons of one radio field through the field's dictionary, which is the group's only
 * state. The buttons are read from its Kids each time, or the dictionary itself is the single
 * button. Add creates a widget, draws it and then names its on state; putting the buttons on a
 * page is a separate step.
 */
#include "forms/widgets/RadioButtonGroup.h"

#include <set>

#include "base/core/Exception.h"
#include "forms/widgets/NewWidget.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/field/FieldTree.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

std::string MakeState(const RadioButtonGroup& group) {
  std::set<std::string> states;
  for (uint32_t i = 0; i < group.GetNumButtons(); ++i)
    if (const char* const state = FindOnState(group.GetButton(i).GetSDFObj())) states.insert(state);
  // Takes the smallest free number: beside the states 1, 3 and small, the new one is 2.
  size_t number = 1;
  while (states.contains(std::to_string(number))) ++number;
  return std::to_string(number);
}

}  // namespace

RadioButtonGroup::RadioButtonGroup(const Field& field) : m_field(field.ResolveFieldDict()) {
  QOX_REQUIRE(m_field.GetSDFObj() && m_field.GetSDFObj()->GetDoc(),
              "RadioButtonGroup can only be created with a valid field associated with a document.");
}

RadioButtonGroup RadioButtonGroup::Create(SDF::Document& doc, const UString& name) {
  UString remaining;
  Obj* const known = name.Empty() ? nullptr : doc.Part<acroforms::FieldTree>().FindDeepest(name, remaining);
  // A rest means that only the front part of the name exists. If there is "form" but no
  // "form.size", a new field is created.
  if (known && remaining.Empty()) return RadioButtonGroup(Field(known));
  const UString new_name = name.Empty() ? MakeFieldName(doc, kRadioButton) : name;
  return RadioButtonGroup(acroforms::CreateField(doc, new_name, Field::e_radio));
}

Widget RadioButtonGroup::Add(const Rect& rect, StringRef state) {
  // Must be asked before CreateWidget adds the button, or no button would ever be the first.
  const bool is_first = GetNumButtons() == 0;
  const std::string name = state.empty() ? MakeState(*this) : state.ToStdString();
  Widget button = CreateWidget(m_field.GetSDFObj()->RequireDoc(), rect, m_field, kRadioButton);
  m_field = button.GetField().ResolveFieldDict();  // it may have got one of its own
  button.SetBackgroundColor(ColorPt(1), 1);
  button.SetBorderColor(ColorPt(0), 1);
  RefreshAppearance(button);
  // Follows the drawing, since the on state has to exist before it can be renamed.
  RenameOnState(*button.GetSDFObj(), name);
  if (is_first) SetFieldValue(m_field, UString(StringRef(name)));
  return button;
}

uint32_t RadioButtonGroup::GetNumButtons() const {
  const Obj* const kids = SDF::FindArray(m_field.GetSDFObj(), N::Kids);
  // Without Kids, a Subtype shows that the field is its own single button; a field that has
  // neither is an empty group.
  return kids ? static_cast<uint32_t>(kids->Size()) : m_field.GetSDFObj()->FindObj(N::Subtype) ? 1 : 0;
}

Widget RadioButtonGroup::GetButton(uint32_t index) const {
  QOX_REQUIRE_AS("index < GetNumButtons()", index < GetNumButtons(), "Invalid index!");
  const Obj* const kids = SDF::FindArray(m_field.GetSDFObj(), N::Kids);
  return Widget(kids ? kids->GetAt(index) : m_field.GetSDFObj());
}

void RadioButtonGroup::AddGroupButtonsToPage(Page page) const {
  // The count is read anew for each button, so they are appended in the group's order.
  for (uint32_t i = 0; i < GetNumButtons(); ++i) page.AnnotInsert(page.GetNumAnnots(), GetButton(i).GetSDFObj(), true);
}

}  // namespace qox::PDF
