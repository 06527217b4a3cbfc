/*
 * Finds the area that a form covers after its own matrix, and the scaling and shift that bring
 * this area onto a rectangle. FitAppearance divides by the area's width and height;
 * GetAppearanceArea returns nothing when either is zero.
 */
#include "pdf/annot/AppearanceArea.h"

#include "pdf/content/FormXObj.h"

namespace qox::PDF {

std::optional<AppearanceArea> GetAppearanceArea(const Rect& annot_rect, SDF::Obj& form) {
  const FormXObj content(form);
  AppearanceArea area{content.GetMatrix(), {}, {}};
  if (!content.GetBBox(area.box)) area.box = annot_rect;
  area.box.Normalize();
  area.placed = area.box.Transform(area.matrix);
  area.placed.Normalize();
  if (area.placed.x1 == area.placed.x2 || area.placed.y1 == area.placed.y2) return std::nullopt;
  return area;
}

Matrix2D FitAppearance(const Rect& placed, const Rect& rect) {
  const double sx = (rect.x2 - rect.x1) / (placed.x2 - placed.x1), sy = (rect.y2 - rect.y1) / (placed.y2 - placed.y1);
  // Across, from 0..50 to 100..200: sx is 2 and the shift 100, so 50 lands on 200.
  return {sx, 0, 0, sy, rect.x1 - sx * placed.x1, rect.y1 - sy * placed.y1};
}

}  // namespace qox::PDF
