/*
 * Moves a viewport to a part of a page or to a destination of the document. Parts come in the
 * page's own space and are turned into that of the shown page, which includes the quarter turns of
 * the view. Where the zoom changes as well, the place is set after it, since zooming changes what
 * the window shows. GoTo maps each kind of fit to these steps and answers false, with the view
 * untouched, if the destination leads to no page here.
 */
#include "viewer/changes/GoTo.h"

#include <array>

#include "sdf/objects/Lookup.h"

namespace qox::View {
namespace {

// Pages count from 1, the records from 0.
Matrix2D ToShownPage(const Viewport& view, uint32_t page) {
  return view.Shape().Records()[page - 1].Turned(view.Layout().How().quarter_turns).Matrix();
}

// What the page paints, or all of it when that is next to nothing
Rect GetContentBox(const PDF::Page& page) {
  Rect box = page.GetVisibleContentBox();
  if (std::abs(box.x2 - box.x1) < 1 || std::abs(box.y2 - box.y1) < 1) box = page.GetMediaBox();
  box.Normalize();
  return box;
}

void ZoomTo(Viewport& view, double zoom) {
  view.SetFit(e_zoom);
  view.ZoomAt(0, 0, zoom);
}

}  // namespace

void FillWith(Viewport& view, uint32_t page, const Rect& part) {
  Rect shown = part.Transform(ToShownPage(view, page));
  shown.Normalize();
  // The lower limit keeps a part without width or height from causing a division by zero. A part
  // of 200 by 100 in a window of 800 by 600 gets the smaller of 4 and 6, so all of it fits.
  const double width = std::max(shown.x2 - shown.x1, 1e-6), height = std::max(shown.y2 - shown.y1, 1e-6);
  view.ShowPage(page);
  ZoomTo(view, std::min(view.Width() / width, view.Height() / height));
  view.ShowPage(page, {shown.x1, shown.y1});
}

void ShowInMiddle(Viewport& view, uint32_t page, const Rect& part) {
  Point middle((part.x1 + part.x2) / 2, (part.y1 + part.y2) / 2);
  ToShownPage(view, page).Mult(&middle.x, &middle.y);
  view.ShowPage(page, middle, true);
}

void ShowWhole(Viewport& view, uint32_t page, const Rect& part) {
  constexpr double kSpace = 10;  // points beside it
  Rect shown = part.Transform(ToShownPage(view, page));
  shown.Normalize();
  const double width = shown.x2 - shown.x1, height = shown.y2 - shown.y1;
  view.ShowPage(page);
  // Zooms only if the part is too large at the present zoom, so it never enlarges. The space is
  // added to the whole width and height, which leaves half of it on each side.
  if (width * view.Layout().ZoomX() > view.Width() || height * view.Layout().ZoomY() > view.Height())
    ZoomTo(view, std::min(view.Width() / (width + kSpace), view.Height() / (height + kSpace)));
  ShowInMiddle(view, page, part);
}

bool GoTo(Viewport& view, const PDF::Destination& place) {
  using enum PDF::Destination::FitType;
  if (!place.IsValid() || view.IsEmpty()) return false;
  const SDF::Obj* const array = place.GetExplicitDestObj();
  const int32_t number = place.GetTargetPageNumber();
  if (!array || !array->IsArray() || !view.Shape().IsPage(number)) return false;
  const auto page = static_cast<uint32_t>(number);
  std::array<std::optional<double>, 4> given;  // behind the page and the kind of fit
  // The first two entries are the page and the kind of fit. A null or a missing entry stays empty.
  for (size_t i = 0; i < given.size() && i + 2 < array->Size(); ++i)
    if (const SDF::Obj& value = *array->GetAt(i + 2); value.IsNumber()) given[i] = value.GetNumber();

  // What isn't given stays as it is in the window.
  const Point corner = view.ScreenToPage({0, 0}, number);
  // The corner was read before any change of zoom, so a missing value keeps the place the reader
  // had before the jump.
  const auto show = [&](std::optional<double> left, std::optional<double> top) {
    Point point(left.value_or(corner.x), top.value_or(corner.y));
    ToShownPage(view, page).Mult(&point.x, &point.y);
    view.ShowPage(page, point);
  };
  switch (place.GetFitType()) {
    case e_XYZ:
      // A zoom that is missing, null or 0 leaves the present one.
      if (given[2].value_or(0) > 0.001) ZoomTo(view, *given[2]);
      show(given[0], given[1]);
      break;
    case e_Fit:
      view.SetFit(e_fit_page);
      view.ShowPage(page);
      break;
    case e_FitH:
      view.SetFit(e_fit_width);
      show({}, given[0]);
      break;
    case e_FitV:
      view.SetFit(e_fit_height);
      show(given[0], {});
      break;
    case e_FitR:
      view.ShowPage(page);
      // With fewer than four numbers there is no rectangle, and the page is merely shown.
      if (given[0] && given[1] && given[2] && given[3])
        FillWith(view, page, {*given[0], *given[1], *given[2], *given[3]});
      break;
    case e_FitB:
      FillWith(view, page, GetContentBox(place.GetPage()));
      break;
    case e_FitBH: {
      const Rect box = GetContentBox(place.GetPage());
      // A page that paints next to nothing has its media box here, so the zoom doesn't shoot up.
      ZoomTo(view, view.Width() / (box.x2 - box.x1));
      show(box.x1, given[0]);
      break;
    }
    case e_FitBV: {
      const Rect box = GetContentBox(place.GetPage());
      ZoomTo(view, view.Height() / (box.y2 - box.y1));
      show(given[0], box.y2);
      break;
    }
    default:
      view.ShowPage(page);
  }
  return true;
}

}  // namespace qox::View
