// The appearances of annotations may lack resources of their own and use those of their page.
#pragma once

#include "sdf/objects/Objects.h"

namespace qox::PDF {

// Gives such appearances what they name of the page's resources, before the page gets others.
void KeepForLooks(const SDF::Obj& page, const SDF::Obj& resources);

}  // namespace qox::PDF
