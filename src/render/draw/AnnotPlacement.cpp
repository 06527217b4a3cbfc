#include "render/draw/AnnotPlacement.h"

#include <cmath>

#include "pdf/content/FormXObj.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using Common::Matrix2D;
using SDF::N;
using SDF::Obj;

namespace {

enum AnnotFlag : uint32_t { kHidden = 2, kPrint = 4, kNoZoom = 8, kNoRotate = 16, kNoView = 32 };

uint32_t GetFlags(const Obj& annot) {
  const Obj* flags = SDF::FindNumber(&annot, N::F);
  return flags ? static_cast<uint32_t>(static_cast<int64_t>(flags->GetNumber())) : 0;
}

bool HasNoteSize(const Obj& annot, uint32_t flags) {
  const bool is_comment = !SDF::FindName(&annot, N::Name) || SDF::HasName(&annot, N::Name, "Comment");
  const bool is_fixed = (flags & kNoZoom) && (flags & kNoRotate);
  return is_comment || !(SDF::FindLive(&annot, N::Popup) || is_fixed);
}

}  // namespace

Rect GetAnnotRect(const Obj& annot) {
  Rect rect;
  rect.Attach(SDF::FindArray(&annot, N::Rect));
  rect.mp_rect = nullptr;
  rect.Normalize();
  return rect;
}

bool IsAnnotShown(const Obj& annot, bool in_print) {
  if (SDF::HasName(&annot, N::Subtype, "Popup") || SDF::FindLive(&annot, "removed")) return false;
  if (SDF::HasName(&annot, N::Subtype, "Text") && SDF::FindLive(&annot, N::IRT)) return false;  // a reply
  const uint32_t flags = GetFlags(annot);
  return !(flags & kHidden) && (in_print ? (flags & kPrint) != 0 : !(flags & kNoView));
}

Obj* FindAppearance(const Obj& annot) {
  Obj* normal = SDF::FindLive(SDF::FindDict(&annot, N::AP), N::N);
  if (!normal || normal->IsStream()) return normal;
  const Obj* state = SDF::FindName(&annot, N::AS);
  Obj* chosen = state ? SDF::FindLive(normal, state->GetName()) : nullptr;
  return chosen && chosen->IsStream() ? chosen : nullptr;
}

std::optional<PlacedAppearance> PlaceAppearance(const Obj& annot, Obj& appearance, const Matrix2D& device,
                                                double fixed_scale) {
  const Rect rect = GetAnnotRect(annot);
  const FormXObj form(appearance);
  const Matrix2D own = form.GetMatrix();
  Rect own_box;
  if (!form.GetBBox(own_box)) own_box = rect;
  own_box.mp_rect = nullptr;
  own_box.Normalize();
  Rect box = own_box.Transform(own);
  box.Normalize();
  const double box_width = box.x2 - box.x1, box_height = box.y2 - box.y1;
  if (box_width == 0 || box_height == 0) return std::nullopt;

  double width = rect.x2 - rect.x1, height = rect.y2 - rect.y1;
  const uint32_t flags = GetFlags(annot);
  const bool is_note = SDF::HasName(&annot, N::Subtype, "Text");
  const bool keeps_size = is_note || (flags & kNoZoom), stays_upright = is_note || (flags & kNoRotate);
  if (!keeps_size && !stays_upright) {
    const double sx = width / box_width, sy = height / box_height;
    const Matrix2D placed(sx, 0, 0, sy, rect.x1 - sx * box.x1, rect.y1 - sy * box.y1);
    return PlacedAppearance{device * placed * own, own_box};
  }

  if (is_note && HasNoteSize(annot, flags)) width = height = 20;
  const double page_x = std::hypot(device.m_a, device.m_b), page_y = std::hypot(device.m_c, device.m_d);
  if (width == 0 || height == 0 || page_x == 0 || page_y == 0) return std::nullopt;
  // What is shown small takes its notes along.
  const bool is_small = stays_upright && page_x < fixed_scale && page_y < fixed_scale;
  const double sx = (keeps_size && !is_small ? fixed_scale : page_x) * width / box_width;
  const double sy = (keeps_size && !is_small ? fixed_scale : page_y) * height / box_height;
  const bool is_flipped = device.m_a * device.m_d < device.m_b * device.m_c;
  Matrix2D placed = stays_upright
                        ? Matrix2D(1, 0, 0, is_flipped ? -1 : 1)
                        : Matrix2D(device.m_a / page_x, device.m_b / page_x, device.m_c / page_y, device.m_d / page_y);
  placed.Scale(sx, sy);
  // The upper left corner stays where the page has it.
  double page_left = rect.x1, page_top = rect.y2, left = box.x1, top = box.y2;
  device.Mult(&page_left, &page_top);
  placed.Mult(&left, &top);
  placed.Translate(page_left - left, page_top - top);
  return PlacedAppearance{placed * own, own_box};
}

}  // namespace qox::PDF
