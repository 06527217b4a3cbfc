// Streams are compressed as well as Flate can do it, unless an image codec has their data. Those that would grow stay
// as they are.
#pragma once

#include "sdf/doc/Document.h"

namespace qox::PDF {

void CompressStreams(SDF::Document& doc);

}  // namespace qox::PDF
