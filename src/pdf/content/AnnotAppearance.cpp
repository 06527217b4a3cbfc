/*
 * Decides whether an annotation shows, which stream draws it and where that stream lands. The
 * steps build on each other: IsAnnotShown filters, FindAppearance picks the stream,
 * GetAppearanceArea measures it after its own matrix, and FitAppearance maps that area onto the
 * annotation's rectangle.
 */
#include "pdf/content/AnnotAppearance.h"

#include "pdf/content/FormXObj.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using Common::Matrix2D;
using SDF::N;
using SDF::Obj;

uint32_t GetAnnotFlags(const Obj& annot) {
  const Obj* flags = SDF::FindNumber(&annot, N::F);
  // The way through int64_t keeps negative numbers defined: -1 becomes all bits set.
  return flags ? static_cast<uint32_t>(static_cast<int64_t>(flags->GetNumber())) : 0;
}

Rect GetAnnotRect(const Obj& annot) {
  Rect rect;
  rect.Attach(SDF::FindArray(&annot, N::Rect));
  // Unlinked from the array, the copy can be normalized on its own.
  rect.mp_rect = nullptr;
  rect.Normalize();
  return rect;
}

bool IsAnnotShown(const Obj& annot, bool in_print) {
  if (SDF::HasName(&annot, N::Subtype, "Popup") || SDF::FindLive(&annot, "removed")) return false;
  if (SDF::HasName(&annot, N::Subtype, "Text") && SDF::FindLive(&annot, N::IRT)) return false;  // a reply
  const uint32_t flags = GetAnnotFlags(annot);
  // Hidden wins in both cases. Flags of 0 show on screen but not in print, and 36 (print and no
  // view) the other way round.
  return !(flags & e_annot_hidden) && (in_print ? (flags & e_annot_print) != 0 : !(flags & e_annot_no_view));
}

Obj* FindAppearance(const Obj& annot) {
  Obj* normal = SDF::FindLive(SDF::FindDict(&annot, N::AP), N::N);
  if (!normal || normal->IsStream()) return normal;
  // The entry is a dictionary of states here, and without a state that names a stream nothing is
  // drawn.
  const Obj* state = SDF::FindName(&annot, N::AS);
  Obj* chosen = state ? SDF::FindLive(normal, state->GetName()) : nullptr;
  return chosen && chosen->IsStream() ? chosen : nullptr;
}

std::optional<AppearanceArea> GetAppearanceArea(const Obj& annot, Obj& appearance) {
  const FormXObj form(appearance);
  AppearanceArea area{form.GetMatrix(), {}, {}};
  if (!form.GetBBox(area.box)) area.box = GetAnnotRect(annot);
  area.box.mp_rect = nullptr;
  area.box.Normalize();
  area.placed = area.box.Transform(area.matrix);
  area.placed.Normalize();
  // FitAppearance divides by this width and height, so neither may be zero.
  if (area.placed.x1 == area.placed.x2 || area.placed.y1 == area.placed.y2) return std::nullopt;
  return area;
}

Matrix2D FitAppearance(const Rect& placed, const Rect& rect) {
  const double sx = (rect.x2 - rect.x1) / (placed.x2 - placed.x1), sy = (rect.y2 - rect.y1) / (placed.y2 - placed.y1);
  // The offset undoes the scaled origin: 5..15 placed onto 100..120 gives a scale of 2 and an
  // offset of 90, so 5 goes to 100 and 15 to 120.
  return {sx, 0, 0, sy, rect.x1 - sx * placed.x1, rect.y1 - sy * placed.y1};
}

}  // namespace qox::PDF
