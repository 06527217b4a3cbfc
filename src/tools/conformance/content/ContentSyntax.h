// The syntax of content, as other programs may read it: its strings, its numbers, and whether it finds what it names in
// resources of its own, as archives want it from part 2 on.
#pragma once

#include "tools/conformance/run/ConformanceRun.h"

namespace qox::PDF::PDFA {

inline constexpr double kLargestReal = 32767;  // in part 1, which has larger integers, though

// Of a page or a form. It gets what it has found in the resources around it, which may be null. True when a conversion
// has to write it anew.
bool CheckContentSyntax(ConformanceRun& run, SDF::Obj& owner, const SDF::Obj* outer_resources);

}  // namespace qox::PDF::PDFA
