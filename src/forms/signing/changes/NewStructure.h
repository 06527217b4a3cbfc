// The logical structure of a document that had an empty one. Some programs enter the field there that they sign.
#pragma once

#include "sdf/doc/DocImpl.h"

namespace qox::PDF {

// Whether it was empty, and holds nothing now but fields for signatures.
bool HoldsNewSignaturesOnly(SDF::DocImpl& current, SDF::DocImpl& earlier);

}  // namespace qox::PDF
