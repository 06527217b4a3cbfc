// What a page shows of its annotations: whether they show at all, and the form that draws each.
#pragma once

#include <optional>

#include "base/values/Matrix2D.h"
#include "base/values/Rect.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

enum AnnotFlag : uint32_t {
  e_annot_hidden = 2,
  e_annot_print = 4,
  e_annot_no_zoom = 8,
  e_annot_no_rotate = 16,
  e_annot_no_view = 32
};
uint32_t GetAnnotFlags(const SDF::Obj& annot);

Rect GetAnnotRect(const SDF::Obj& annot);
bool IsAnnotShown(const SDF::Obj& annot, bool in_print);
SDF::Obj* FindAppearance(const SDF::Obj& annot);  // the stream that it shows now, or null

struct AppearanceArea {
  Common::Matrix2D matrix;  // the appearance's own
  Rect box;                 // what of it shows
  Rect placed;              // the same after the matrix
};
std::optional<AppearanceArea> GetAppearanceArea(const SDF::Obj& annot, SDF::Obj& appearance);  // none when it is empty
// From the placed area to the annotation's rectangle.
Common::Matrix2D FitAppearance(const Rect& placed, const Rect& annot_rect);

}  // namespace qox::PDF
