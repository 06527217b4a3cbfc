// New values as users give them: scripts of the form have their say, and texts that viewers kept for the old value go.
#pragma once

#include "forms/fields/FieldAppearance.h"
#include "forms/script/SetValue.h"

namespace qox::PDF {

// The value is an object, a text or a switch: see pdf/field/FieldValue.h.
template <class Value>
ViewChangeCollection ChangeField(const Field& field, const Value& value) {
  ViewChangeCollection changes = js::SetValue(field, value);
  for (const Field& changed : changes.fields) ForgetShownText(changed);
  return changes;
}

}  // namespace qox::PDF
