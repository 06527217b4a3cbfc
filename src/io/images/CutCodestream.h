#pragma once

#include <vector>

#include "io/images/CodestreamChecks.h"

namespace qox::Filters::JPX {

// A copy of a codestream that ends early, with an end that OpenJPEG accepts: the picture gets as good as what is there.
std::vector<unsigned char> Complete(Bytes codestream, const CutTilePart& cut);

}  // namespace qox::Filters::JPX
