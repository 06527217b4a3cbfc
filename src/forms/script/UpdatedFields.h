// Brings into the document what scripts have changed: values of fields, whether these show, and the page to go to.
#pragma once

#include "forms/script/DocJSContext.h"
#include "pdf/field/ViewChangeCollection.h"

namespace qox::js {

// Adds to the changes. `current`, if valid, is the handle to name in them when its field is among the changed. False
// when the runtime doesn't answer, as after a script has broken it.
bool ApplyUpdatedFields(ScriptEvent& event, SDF::Document& doc, PDF::ViewChangeCollection& changes,
                        PDF::Field current = PDF::Field());

}  // namespace qox::js
