/*
 * Sends a widget to the code that draws its type of field, and afterwards makes sure that a toggle
 * shows a state that it has. Without a valid field nothing happens. Drawing into a target leaves
 * out two steps: the XFA values before it and the correction of the state after it.
 */
#include "forms/widgets/WidgetAppearance.h"

#include "forms/fields/FieldAppearance.h"
#include "pdf/field/FieldValue.h"
#include "pdf/field/XfaValues.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// The state that shows becomes one that the widget has.
void CorrectState(Widget widget) {
  const Obj* const value = GetFieldValue(widget.GetField());
  const Obj* const state = SDF::FindName(widget.GetSDFObj(), N::AS);
  // A state stays if the field has no value, if it is off, or if it has an appearance. Otherwise
  // the on state is set only when the value equals it: on state "1" with value "2" gives off.
  if (state && (!value || state->IsName(kOffState) || widget.GetAppearance(Annot::e_normal, state->GetName()))) return;
  const char* const on = FindOnState(widget.GetSDFObj());
  const bool is_on = on && value && (value->IsName() || value->IsString()) && value->GetUTF8String() == on;
  widget.SetActiveAppearanceState(is_on ? on : kOffState);
}

}  // namespace

void RefreshWidget(Annot annot, const RefreshOptions& options) {
  const Widget widget(annot);
  if (!widget.GetField().IsValid()) return;
  if (!options.target) CommitXfaValues(annot.GetSDFObj()->RequireDoc());
  switch (widget.GetField().GetType()) {
    case Field::e_button:
      return RefreshPushButton(widget, options);
    case Field::e_check:
    case Field::e_radio:
      RefreshToggle(widget, options);
      if (!options.target) CorrectState(widget);
      return;
    case Field::e_text:
    case Field::e_choice:
      return RefreshTextWidget(widget, options);
    case Field::e_signature:
    case Field::e_null:
      return;
  }
}

}  // namespace qox::PDF
