// What happens by itself, or at a click: archives must not depend on programs, other files or scripts.
#pragma once

#include "pdf/annot/Annot.h"
#include "tools/conformance/run/ConformanceRun.h"

namespace qox::PDF::PDFA {

void CheckCatalogActions(ConformanceRun& run);
void CheckPageActions(ConformanceRun& run, const Page& page);
void CheckAnnotActions(ConformanceRun& run, Annot annot);
void CheckOutline(ConformanceRun& run);

}  // namespace qox::PDF::PDFA
