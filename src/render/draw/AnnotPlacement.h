// Where the appearances of annotations go.
#pragma once

#include <optional>

#include "pdf/annot/Annot.h"

namespace qox::PDF {

struct PlacedAppearance {
  Matrix2D to_device;  // from the appearance's own space
  Rect box;            // in that space
};

// None for an appearance without an area. It fills the rectangle, which may be another one than the annotation has.
// Notes, and annotations that neither zoom nor turn with the page, are drawn with `fixed_scale` pixels per point. Most
// notes have a size of their own on the screen, but few where they become part of the page: `for_good`.
std::optional<PlacedAppearance> PlaceAppearance(Annot annot, const Rect& rect, SDF::Obj& appearance,
                                                const Matrix2D& device, double fixed_scale, bool for_good = false);

}  // namespace qox::PDF
