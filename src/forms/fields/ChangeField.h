// New values as users give them: scripts of the form have their say, and texts that viewers kept for the old value go.
#pragma once

#include "forms/fields/FieldAppearance.h"
#include "forms/script/SetValue.h"

namespace qox::PDF {

// Refreshes fields that have got new values, but for the one whose appearances are its caller's business.
void ShowNewValues(const ViewChangeCollection& changes, const Field& except = Field());

// The value is an object, a text or a switch: see pdf/field/FieldValue.h. Fields that are calculated from it show
// their new values at once, as callers don't learn of them.
template <class Value>
ViewChangeCollection ChangeField(const Field& field, const Value& value) {
  ViewChangeCollection changes = js::SetValue(field, value);
  ShowNewValues(changes, field);
  return changes;
}

}  // namespace qox::PDF
