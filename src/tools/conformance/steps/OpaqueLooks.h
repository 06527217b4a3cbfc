// PDF/A-1 has no transparency. What is transparent gets the colours that it shows, or becomes a picture of what it
// shows where these differ. Text stays text.
#pragma once

#include "tools/conformance/run/ConformanceRun.h"

namespace qox::PDF::PDFA {

void MakeLooksOpaque(ConformanceRun& run);

}  // namespace qox::PDF::PDFA
