// The event of an entry: for each change while somebody types, and once more when the entry is complete. Scripts reject
// or change it.
#pragma once

#include "forms/script/DocJSContext.h"
#include "pdf/field/Field.h"

namespace qox::PDF {

struct KeyStrokeEventData {
  UString field_name;
  UString value;   // before the change
  UString change;  // what is typed or pasted
  int32_t selection_start = 0, selection_end = 0;
};

struct KeyStrokeActionResult {
  bool is_valid = true;
  UString text;  // to be entered instead
};

}  // namespace qox::PDF

namespace qox::js {

// Without scripts, every change is good as it is.
PDF::KeyStrokeActionResult ExecuteKeyStroke(const SDF::Obj& action, const PDF::KeyStrokeEventData& data);

// Whether the scripts accept the complete entry `data.value`. It is in the variable `update_value` then, as they left
// it.
bool CommitEntry(ScriptEvent& event, const PDF::KeyStrokeEventData& data);

}  // namespace qox::js
