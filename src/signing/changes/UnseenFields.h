// Fields for signatures that may come to a signed form: signing needs one, whether or not the signer saw any.
#pragma once

#include <vector>

#include "sdf/objects/Obj.h"

namespace qox::PDF {

// The node and those below it, each once: hostile forms hold theirs in many places.
std::vector<const SDF::Obj*> ListNodes(const SDF::Obj& top);
bool HoldsSignaturesOnly(const SDF::Obj& top);

// The same, and nothing of it shows. `top` is a field with those below it, or a widget.
bool IsUnseenSignatureField(const SDF::Obj& top);

}  // namespace qox::PDF
