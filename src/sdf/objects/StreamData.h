#pragma once

#include "sdf/objects/Obj.h"

namespace qox::SDF {

bool HasSameData(const Obj& a, const Obj& b);  // of two streams, decoded

}  // namespace qox::SDF
