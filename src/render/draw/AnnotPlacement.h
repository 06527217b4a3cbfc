// Which annotations of a page show, and where their appearances go.
#pragma once

#include <optional>

#include "base/values/Matrix2D.h"
#include "base/values/Rect.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

struct PlacedAppearance {
  Common::Matrix2D to_device;  // from the appearance's own space
  Rect box;                    // in that space
};

Rect GetAnnotRect(const SDF::Obj& annot);
bool IsAnnotShown(const SDF::Obj& annot, bool in_print);
SDF::Obj* FindAppearance(const SDF::Obj& annot);  // the stream that it shows now, or null

// None for an appearance without an area. Notes, and annotations that neither zoom nor turn with the page, are drawn
// with `fixed_scale` pixels per point.
std::optional<PlacedAppearance> PlaceAppearance(const SDF::Obj& annot, SDF::Obj& appearance,
                                                const Common::Matrix2D& device, double fixed_scale);

}  // namespace qox::PDF
