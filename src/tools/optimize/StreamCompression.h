// Streams are compressed as well as Flate can do it, unless an image codec has their data. Those that would grow stay
// as they are.
#pragma once

#include "sdf/objects/Objects.h"

namespace qox::PDF {

void CompressStreams(SDF::Document& doc);

}  // namespace qox::PDF
