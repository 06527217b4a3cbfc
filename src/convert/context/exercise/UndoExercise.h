// Finds faults of the undo history: edits, undoes, redoes and saves a copy of the document by chance, as a viewer does.
//
//   debug  {"type": "fuzz_test", "seed": 12}
//          {"seed": 12, "passed": 1}, or "passed": 0 and the "failure"
//
// The same seed does the same again. What it did stands in a file in the current folder, which is called Success_...,
// Failure_... or, as long as it runs, Working_... .
#pragma once

#include "convert/context/base/Operation.h"

namespace qox::PDF {

JSONValue RunUndoExercise(const OperationInput& input);

}  // namespace qox::PDF
