// Files in the document: which ones a level allows, and what must be told of them.
#pragma once

#include "tools/conformance/run/ConformanceRun.h"

namespace qox::PDF::PDFA {

// Passes over what is no file. True for one that the document itself must name among its associated files.
bool CheckFileSpec(ConformanceRun& run, SDF::Obj& dictionary);
void Associate(ConformanceRun& run, const std::vector<SDF::Obj*>& specs);  // in a conversion
void CheckNames(ConformanceRun& run);                                      // /Names of the catalog: files, scripts

}  // namespace qox::PDF::PDFA
