// How the streams of a document are packed. A conversion packs anew what archives can't have.
#pragma once

#include "tools/conformance/run/ConformanceRun.h"

namespace qox::PDF::PDFA {

void CheckStream(ConformanceRun& run, SDF::Obj& stream);

}  // namespace qox::PDF::PDFA
