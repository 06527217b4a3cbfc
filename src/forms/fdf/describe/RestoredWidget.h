// A widget annotation from the description of a form (see FormDescriber.h), as FDF documents have them: with the full
// name of its field, what that one says, and the number of its page.
#pragma once

#include "sdf/objects/Objects.h"

namespace qox::FDF {

// The entry of the field may be null. `annot` is an empty dictionary of a document.
void RestoreWidget(const SDF::Obj& entry, const SDF::Obj* field, SDF::Obj& annot);

// Gives `node` what the entry says about the field, but for its name.
void RestoreField(const SDF::Obj& entry, SDF::Obj& node);

}  // namespace qox::FDF
