// Annotations: which kinds a level allows, that all of them show and print, and that each has a look of its own.
#pragma once

#include "tools/conformance/content/ContentChecks.h"

namespace qox::PDF::PDFA {

// True when one of them is transparent.
bool CheckAnnotations(ConformanceRun& run, ContentChecks& content, OutputIntents& intents, const Page& page);

void CheckForm(ConformanceRun& run);          // /AcroForm
void CheckDisplayTitle(ConformanceRun& run);  // of PDF/UA: windows show the title

}  // namespace qox::PDF::PDFA
