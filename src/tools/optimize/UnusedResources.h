// Fonts, images, patterns, shadings and colour spaces that resources list, but that no content calls by their names,
// are taken off the lists. Pages and forms that share a list keep what any of them uses.
#pragma once

#include "sdf/doc/SDFDoc.h"

namespace qox::PDF {

void RemoveUnusedResources(SDF::DocImpl& doc);

}  // namespace qox::PDF
