// Object streams whose own sizes lie in object streams again.
#pragma once

#include <set>

#include "sdf/doc/Document.h"

namespace qox::SDF {

// Whether reading `value`, the /N or /First of an object stream, needs that stream itself. `active` holds the streams
// being looked at.
bool IsObjStmSelfReferencing(const Obj& value, const Indirect& stream, Document& doc,
                             std::set<const Indirect*>& active);

}  // namespace qox::SDF
