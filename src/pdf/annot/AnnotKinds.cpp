/*
 * Draws, turns and resizes appearances, and leaves what is particular to a kind to the functions
 * that GetAnnotKind supplies. RefreshAppearance lets the kind draw in the upright rectangle; for
 * odd angles TurnAppearance then changes the form's /Matrix and sets the larger rectangle around
 * it. The upright one is kept as custom data, and GetUprightRect reads it back or works it out
 * from the form, so that repeated refreshing doesn't make the annotation grow. GetShownAppearance
 * draws into a scratch document instead.
 */
#include "pdf/annot/AnnotKinds.h"

#include <cmath>
#include <numbers>
#include <optional>

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "io/streams/NumberText.h"
#include "pdf/annot/AppearanceArea.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/RectArray.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// "10,10,110,60"
std::optional<Rect> ParseRect(const UString& text) {
  const std::string sides = text.ConvertToUtf8();
  const std::vector<StringRef> numbers = StringRef(sides).Split(',');
  Rect r;
  double* const places[] = {&r.x1, &r.y1, &r.x2, &r.y2};
  if (numbers.size() != std::size(places)) return std::nullopt;
  for (size_t i = 0; i < std::size(places); ++i)
    if (!numbers[i].ParseDouble(places[i])) return std::nullopt;
  return r;
}
UString WriteRect(const Rect& r) {
  std::string text;
  for (const double side : {r.x1, r.y1, r.x2, r.y2}) text += (text.empty() ? "" : ",") + Filters::GetNumberText(side);
  return UString(StringRef(text));
}

double WidthOf(const Rect& r) { return r.x2 - r.x1; }
double HeightOf(const Rect& r) { return r.y2 - r.y1; }
Point MiddleOf(const Rect& r) { return {(r.x1 + r.x2) / 2, (r.y1 + r.y2) / 2}; }

// Turns the appearance around its middle, counter-clockwise, and the rectangle grows around it. The rectangle from
// before the first turn is kept, so that the next appearance starts from there.
void TurnAppearance(Annot annot, Obj& form, double degrees) {
  // The upright rectangle has to be fetched now, because SetRect below deletes the kept one.
  const Rect rect = annot.GetRect(), upright = GetUprightRect(annot);
  const auto area = GetAppearanceArea(rect, form);
  if (!area) return;
  const Rect& placed = area->placed;
  const double width = placed.x2 - placed.x1, height = placed.y2 - placed.y1;
  const Point middle = MiddleOf(placed), place = MiddleOf(rect);
  // Matrices apply from right to left: the form's own, then the move of its middle to the origin,
  // then the turn.
  const Matrix2D turn =
      Matrix2D::RotationMatrixFromDegrees(-degrees) * Matrix2D(1, 0, 0, 1, -middle.x, -middle.y) * area->matrix;
  const Matrix2D on_page =
      Matrix2D((rect.x2 - rect.x1) / width, 0, 0, (rect.y2 - rect.y1) / height, place.x, place.y) * turn;
  Rect turned = area->box.Transform(on_page);
  turned.Normalize();
  // Half of the growth, which keeps the lower left corner of the turned box where it was. A box of
  // 100 by 50 at the origin, turned by 90 degrees, becomes 50 by 100: dx is -25 and dy 25, the
  // middle goes from 50,25 to 25,50, and the box starts at 0,0 again.
  const double dx = (turned.x2 - turned.x1 - width) / 2, dy = (turned.y2 - turned.y1 - height) / 2;
  form.PutMatrix(N::Matrix, Matrix2D(1, 0, 0, 1, middle.x + dx, middle.y + dy) * turn);
  annot.SetRect(turned);
  annot.SetCustomData(kUnrotatedRect, WriteRect(upright));
}

// Others may show the form, too.
Obj& CopyForm(const Obj& form) {
  const auto content = form.GetRawStream(true);
  Filters::FilterReader data(*content);
  Obj& copy = *form.RequireDoc().CreateIndirectStream(data, nullptr);
  // The data were copied raw, so entries that describe their encoding must come along. The new
  // stream has its own /Length.
  for (const auto [key, value] : form.Entries())
    if (!key->IsName(N::Length)) copy.PutCopy(*key, *value);
  return copy;
}

}  // namespace

Rect GetUprightRect(const Annot& annot) {
  if (const auto kept = ParseRect(annot.GetCustomData(kUnrotatedRect))) return *kept;
  const Rect rect = annot.GetRect();
  const double degrees = annot.GetRotationInternal();
  Obj* const appearance = degrees != 0 ? annot.FindAppearance() : nullptr;
  const auto area = appearance ? GetAppearanceArea(rect, *appearance) : std::nullopt;
  if (!area) return rect;
  const Matrix2D& turn = area->matrix;
  const double turned = std::atan2(turn.m_b, turn.m_a) * 180 / std::numbers::pi;
  // The remainder compares angles across full circles, so 350 and -10 agree. If the form isn't
  // turned by the annotation's angle, the rectangle counts as upright already.
  if (std::abs(std::remainder(turned - degrees, 360)) > 0.01) return rect;
  // Somebody has moved or resized what was turned before.
  double x_scale = WidthOf(rect) / WidthOf(area->placed), y_scale = HeightOf(rect) / HeightOf(area->placed);
  // Past 45 degrees the width of the box runs along the height of the page. A box of 100 by 50
  // turned by 90 is placed as 50 by 100; in a rectangle of 50 by 200 the scales 1 and 2 change
  // places, and the upright size is 200 by 50.
  if (std::abs(turn.m_b) > std::abs(turn.m_a)) std::swap(x_scale, y_scale);
  const double dx = WidthOf(area->box) * x_scale / 2, dy = HeightOf(area->box) * y_scale / 2;
  const Point middle = MiddleOf(rect);
  return {middle.x - dx, middle.y - dy, middle.x + dx, middle.y + dy};
}

void RefreshAppearance(Annot annot, const RefreshOptions& options) {
  Obj* const old = annot.GetAppearance();
  if (old && !options.refresh_existing) return;
  const AnnotKind& kind = GetAnnotKind(annot.GetType());
  if (!kind.refresh) return;
  const Rect place = annot.GetRect();
  // One test of the sum finds an infinite or undefined side in either direction.
  QOX_REQUIRE(std::isfinite(WidthOf(place) + HeightOf(place)), "The size of the annotation is not finite");
  const double degrees = annot.GetRotationInternal();
  const bool turns = options.any_angle && !options.target && !kind.turns_itself && NearestInt32(degrees) % 90;
  // Drawing in the rectangle that the last turn enlarged would enlarge it again: 100 by 50 at 45
  // degrees already takes about 106 by 106.
  if (turns)
    if (const Rect upright = GetUprightRect(annot); !upright.Equals(annot.GetRect())) annot.SetRect(upright);
  kind.refresh(annot, options);
  // Only a newly drawn form is turned. The old one may contain the turn already.
  Obj* const appearance = turns ? annot.GetAppearance() : nullptr;
  if (appearance && appearance != old && appearance->IsStream()) TurnAppearance(annot, *appearance, degrees);
}

ShownAppearance GetShownAppearance(Annot annot, const std::function<SDF::Document&()>& get_scratch) {
  const ShownAppearance own{annot.FindAppearance(), annot.GetRect()};
  const bool has_appearances = SDF::FindLive(SDF::FindDict(annot.GetSDFObj(), N::AP), N::N);
  if (has_appearances || annot.GetFlag(Annot::e_invisible) || !GetAnnotKind(annot.GetType()).refresh) return own;
  // The scratch document is asked for only here, so callers can put off making it until something
  // must be drawn.
  Obj* const form = get_scratch().CreateIndirectStream("", 0, nullptr);
  RefreshAppearance(annot, {.active_only = true, .target = form});
  const ShownAppearance made{form, SDF::RectArray(form->FindObj(kWantedRect))};
  return form->FindObj(N::BBox) ? made : own;  // some have nothing to show
}

void RotateAppearance(Annot annot, double degrees) {
  if (!annot.GetAppearance()) RefreshAppearance(annot);
  const Obj* const form = annot.GetAppearance();
  QOX_REQUIRE_AS("dest_app_stm", form && form->IsStream(),
                 "No existing appearance, and unable to generate a rotated appearance");
  Obj& turned = CopyForm(*form);
  // The turn adds to what the form's matrix holds, so turning by 30 twice gives 60. The
  // annotation's rotation entry isn't touched.
  TurnAppearance(annot, turned, degrees);
  annot.SetAppearance(turned);
}

void Resize(Annot annot, const Rect& rect) {
  if (!SDF::FindName(annot.GetSDFObj(), N::Subtype)) return;
  Rect ordered = rect;
  ordered.Normalize();
  const auto resize = GetAnnotKind(annot.GetType()).resize;
  if (!resize) return annot.SetRect(ordered);
  const Rect old = annot.GetRect();
  resize(annot, ordered);
  // The appearance of what is only moved isn't stretched around points that lie outside of it.
  const bool keeps_size =
      std::abs(WidthOf(old) - WidthOf(ordered)) + std::abs(HeightOf(old) - HeightOf(ordered)) < 1e-3;
  // After a mere move, the requested rectangle replaces the one that the kind has set, so the size
  // stays. If the kind left the old one, nothing is forced on it.
  if (keeps_size && !annot.GetRect().Equals(old)) annot.SetRect(ordered);
}

}  // namespace qox::PDF
