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
// Notes, and annotations that neither zoom nor turn with the page, are drawn with `fixed_scale` pixels per point.
std::optional<PlacedAppearance> PlaceAppearance(Annot annot, const Rect& rect, SDF::Obj& appearance,
                                                const Matrix2D& device, double fixed_scale);

}  // namespace qox::PDF
