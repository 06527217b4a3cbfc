// A form may ask viewers to draw its fields anew, from their values. When it no longer does, the stored looks show.
#pragma once

#include "sdf/doc/Document.h"

namespace qox::PDF {

// Whether the stored looks show the same values, so that no other text appears. What can't be told counts as another
// one: an appearance may be a drawing, or have a font of its own in which an "1" looks like a "9".
bool DoAppearancesShowValues(SDF::Document& doc);

}  // namespace qox::PDF
