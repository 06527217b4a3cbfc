// The text that a field shows: what the script of its format action makes of its value.
#pragma once

#include "pdf/field/Field.h"

namespace qox::js {

// Whether scripts are switched on and can run in this document now. Where they can't, it is one without scripts.
bool IsActive(SDF::Document& doc);

// The value as text when the field has no format action, or its script fails. Only where scripts are active.
UString GetFormattedValue(PDF::Field field);

}  // namespace qox::js
