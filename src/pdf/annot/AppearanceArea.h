// Where the appearance of an annotation goes: its box, after its own matrix, fills the annotation's rectangle.
#pragma once

#include <optional>

#include "pdf/annot/Annot.h"

namespace qox::PDF {

struct AppearanceArea {
  Matrix2D matrix;  // the form's own
  Rect box;         // what of it shows
  Rect placed;      // the same after the matrix
};
std::optional<AppearanceArea> GetAppearanceArea(const Rect& annot_rect, SDF::Obj& form);  // none when it is empty
// From the placed area to the annotation's rectangle.
Matrix2D FitAppearance(const Rect& placed, const Rect& annot_rect);

}  // namespace qox::PDF
