// The /Matrix of forms and patterns.
#pragma once

#include "base/values/Matrix2D.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

// The identity when it is missing or not six numbers. The object may be null.
Matrix2D GetMatrixEntry(const SDF::Obj* object);

}  // namespace qox::PDF
