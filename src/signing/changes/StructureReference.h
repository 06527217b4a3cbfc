// The reference from the catalog to the logical structure. Some writers give it a wrong generation, and keep it so in
// each update. Then programs may disagree on the structure, but as much as they did before.
#pragma once

#include "sdf/objects/Objects.h"

namespace qox::PDF {

// Whether this reference is the only fault of the current catalog, and stands in the earlier one with the same text.
bool HasOnlyOldStructureFault(SDF::Document& current, SDF::Document& earlier);

}  // namespace qox::PDF
