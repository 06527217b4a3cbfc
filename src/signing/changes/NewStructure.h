// The logical structure of a document that had an empty one. Some programs enter the field there that they sign.
#pragma once

#include "sdf/doc/Document.h"

namespace qox::PDF {

// Whether it was empty, and holds nothing now but fields for signatures.
bool HoldsNewSignaturesOnly(SDF::Document& current, SDF::Document& earlier);

}  // namespace qox::PDF
