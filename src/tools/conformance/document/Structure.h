// The logical structure: what readers with bad eyes need, and the levels for all.
#pragma once

#include "tools/conformance/run/ConformanceRun.h"

namespace qox::PDF::PDFA {

void CheckStructure(ConformanceRun& run);
// Of PDF/UA. The title may have a language that the document lacks.
void CheckDocumentLanguage(ConformanceRun& run, const std::string& title_language);

}  // namespace qox::PDF::PDFA
