// The order of all checks: the document as a whole, each of its objects, then what its pages show.
#pragma once

#include "tools/conformance/run/ConformanceRun.h"

namespace qox::PDF::PDFA {

void RunSteps(ConformanceRun& run);

}  // namespace qox::PDF::PDFA
