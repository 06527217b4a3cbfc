// Equal streams become one: each reference then leads to the first of them. The others are left without references.
//
// They are equal when their data are and their dictionaries refer to the same objects. So that the images and forms of
// documents that were put together are found, too, equal fonts and colour spaces become one as well, from the innermost
// outwards.
#pragma once

#include "sdf/objects/Objects.h"

namespace qox::PDF {

void MergeDuplicateStreams(SDF::Document& doc);

}  // namespace qox::PDF
