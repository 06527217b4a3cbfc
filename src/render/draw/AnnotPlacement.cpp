/*
 * Finds the matrix that takes an appearance to pixels. Most simply fill their rectangle and follow
 * the page. Notes, and annotations that keep their size or direction, get a scale and axes of
 * their own, and are then shifted until their anchor lies where the page has it.
 */
#include "render/draw/AnnotPlacement.h"

#include <cmath>

#include "pdf/annot/AppearanceArea.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

bool HasNoteSize(Annot annot, bool for_good) {
  const Obj* const dict = annot.GetSDFObj();
  const bool is_comment = SDF::HasName(dict, N::Name, "Comment");
  const bool is_fixed = annot.GetFlag(Annot::e_no_zoom) && annot.GetFlag(Annot::e_no_rotate);
  // For good, only a Comment with both flags set has the size of a note. On the screen a Comment
  // has it too, and so does a note that lacks a Popup and at least one of the flags.
  if (for_good) return is_comment && is_fixed;
  return is_comment || !(SDF::FindLive(dict, N::Popup) || is_fixed);
}

}  // namespace

std::optional<PlacedAppearance> PlaceAppearance(Annot annot, const Rect& rect, Obj& appearance, const Matrix2D& device,
                                                double fixed_scale, bool for_good) {
  const auto area = GetAppearanceArea(rect, appearance);
  if (!area) return std::nullopt;
  const Rect& box = area->placed;
  const double box_width = box.x2 - box.x1, box_height = box.y2 - box.y1;

  double width = rect.x2 - rect.x1, height = rect.y2 - rect.y1;
  const bool is_note = annot.GetType() == Annot::e_text;
  const bool keeps_size = is_note || annot.GetFlag(Annot::e_no_zoom);
  const bool stays_upright = is_note || annot.GetFlag(Annot::e_no_rotate);
  if (!keeps_size && !stays_upright)
    return PlacedAppearance{device * FitAppearance(box, rect) * area->matrix, area->box};

  if (is_note && HasNoteSize(annot, for_good)) width = height = 20;
  const double page_x = std::hypot(device.m_a, device.m_b), page_y = std::hypot(device.m_c, device.m_d);
  // The page scales are divisors below, and an empty rectangle would scale the appearance to
  // nothing.
  if (width == 0 || height == 0 || page_x == 0 || page_y == 0) return std::nullopt;
  // What is shown small takes its notes along.
  const bool is_small = stays_upright && page_x < fixed_scale && page_y < fixed_scale;
  // Pixels per unit of the appearance: at 2 pixels per point, a note 20 wide with a box 40 wide
  // gets 1.
  const double sx = (keeps_size && !is_small ? fixed_scale : page_x) * width / box_width;
  const double sy = (keeps_size && !is_small ? fixed_scale : page_y) * height / box_height;
  // When the device matrix mirrors the page, an upright note has to be mirrored too, or it would
  // stand on its head.
  const bool is_flipped = device.m_a * device.m_d < device.m_b * device.m_c;
  Matrix2D placed = stays_upright
                        ? Matrix2D(1, 0, 0, is_flipped ? -1 : 1)
                        : Matrix2D(device.m_a / page_x, device.m_b / page_x, device.m_c / page_y, device.m_d / page_y);
  placed.Scale(sx, sy);
  // One point, as a rule the upper left corner, stays where the page has it.
  const Point anchor = annot.GetAnchorPosition();
  const auto find = [&](const Rect& r, const Matrix2D& to_device) {
    // The anchor is a share of the rectangle, so x 0 and y 1 mean the corner at x1 and y2.
    Point point{r.x1 + anchor.x * (r.x2 - r.x1), r.y1 + anchor.y * (r.y2 - r.y1)};
    to_device.Mult(&point.x, &point.y);
    return point;
  };
  // The rectangle's anchor goes through the page's matrix and the box's anchor through the new
  // one; the difference brings them together.
  const Point shift = find(rect, device) - find(box, placed);
  placed.Translate(shift.x, shift.y);
  return PlacedAppearance{placed * area->matrix, area->box};
}

}  // namespace qox::PDF
