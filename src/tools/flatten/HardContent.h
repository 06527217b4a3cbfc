// Tells pages that programs would draw wrongly, or slowly, from simple ones.
#pragma once

#include "tools/flatten/PageFlattener.h"

namespace qox::PDF {

bool HasHardContent(const Page& page, const FlattenSettings& settings, OCG::Context* layers);

}  // namespace qox::PDF
