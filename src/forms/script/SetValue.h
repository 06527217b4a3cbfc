// Gives a field a new value as its form wants it: scripts may reject or change it, and calculate other fields. Without
// scripts the value is set as it is.
#pragma once

#include "pdf/field/ViewChangeCollection.h"

namespace qox::js {

// The fields that have changed. Null empties the field.
PDF::ViewChangeCollection SetValue(PDF::Field field, const SDF::Obj* value);
// These two change neither push buttons nor signatures.
PDF::ViewChangeCollection SetValue(PDF::Field field, const UString& text);
PDF::ViewChangeCollection SetValue(PDF::Field field, bool on);

}  // namespace qox::js
