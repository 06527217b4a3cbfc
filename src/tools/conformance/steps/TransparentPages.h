// PDF/A-1 has no transparency. Pages that use it become pictures below their text, when a conversion is asked for that.
#pragma once

#include "tools/conformance/run/ConformanceRun.h"

namespace qox::PDF::PDFA {

void FlattenTransparentPages(ConformanceRun& run);

}  // namespace qox::PDF::PDFA
