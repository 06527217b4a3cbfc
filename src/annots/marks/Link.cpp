/*
 * Reads and changes where a link leads and how it looks, and draws its border. The target lies
 * under one of two keys, and setting it clears the other. Refreshing strokes the outline of each
 * area and widens the box by what these cover; resizing takes the areas along with the rectangle.
 */
#include "annots/marks/Link.h"

#include "annots/PointArray.h"
#include "annots/shapes/ShapePaint.h"
#include "base/core/Exception.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// In the order of HighlightingMode, because the position is used as its value in both directions.
constexpr const char* kModes[] = {"N", "I", "O", "P"};

}  // namespace

void Link::RemoveAction() {
  Dict().Erase(N::A);
  Dict().Erase(N::Dest);
}

Action Link::GetAction() const {
  Obj* const place = Dict().FindObj(N::Dest);
  // A destination goes before an action when both are there.
  return Action(place ? place : Dict().FindObj(N::A));
}

void Link::SetAction(Action action) {
  Obj& dict = Dict();
  QOX_REQUIRE(action.IsValid(), "The value can't be NULL (0)");
  // An action is a dictionary; whatever else comes, such as an array or a name, is stored as a
  // destination.
  const bool is_place = !action.GetSDFObj()->IsDict();
  // Copied before the other key is erased, as the value may be what lies there.
  dict.PutCopy(is_place ? N::Dest : N::A, *action.GetSDFObj());
  dict.Erase(is_place ? N::A : N::Dest);
}

Link::HighlightingMode Link::GetHighlightingMode() const {
  const Obj* const mode = SDF::FindName(&Dict(), N::H);
  for (uint32_t i = 0; mode && i < std::size(kModes); ++i)
    if (mode->IsName(kModes[i])) return HighlightingMode(i);
  return e_none;
}
// A value beyond the last mode becomes none, which also keeps the index inside the table.
void Link::SetHighlightingMode(HighlightingMode mode) { Dict().PutName(N::H, kModes[mode <= e_push ? mode : e_none]); }

Rect Link::GetInside() const {
  const double border = GetBorderStyle().width / 2;
  Rect inside = GetRect();
  inside.Inflate(-border, -border);
  return inside;
}

void RefreshLink(Annot annot, const RefreshOptions& options) {
  const Link link(annot.GetSDFObj());
  const BorderStyle border = link.GetBorderStyle();
  const bool has_border = border.width > kLeastWidth;
  // Without a target, a link that has no border still gets an appearance, with nothing drawn in
  // it.
  if (!has_border && options.target) return;  // nothing to see
  AppearanceStream appearance(annot, options);
  ShapePaint paint(Markup(annot), appearance);
  Rect box = link.GetRect();
  for (const Quad& quad : has_border ? link.GetQuadPoints() : std::vector<Quad>()) {
    ElementBuilderImpl& path = appearance.builder.Path();
    appearance.builder.PathBegin();
    path.MoveTo(quad[0].x, quad[0].y);
    // An underline needs just the first two corners; closing the path then goes back along the
    // same line.
    for (size_t i = 1; i < (border.style == BorderStyle::e_underline ? 2 : quad.size()); ++i)
      path.LineTo(quad[i].x, quad[i].y);
    path.ClosePath();
    Element& outline = appearance.builder.PathEnd();
    outline.SetPathStroke(true);
    if (Rect ink; outline.GetBBox(ink)) Join(box, ink);
    paint.Draw(outline, true, false);
  }
  appearance.Install(box, box);
}

void ResizeLink(Annot annot, const Rect& rect) {
  Link link(annot.GetSDFObj());
  if (SDF::FindArray(annot.GetSDFObj(), SDF::N::QuadPoints)) {
    BorderStyle border = link.GetBorderStyle();
    if (rect.x2 - rect.x1 <= border.width || rect.y2 - rect.y1 <= border.width) {
      border.width = 0;
      link.SetBorderStyle(border);
    }
    // Has to come before SetRect, while the link still has the rectangle that its areas were made
    // for.
    MoveQuads(link, link.GetRect(), rect);
  }
  link.SetRect(rect);
}

UString GetNormalizedUrl(const UString& url) {
  const std::u16string& text = url.Body();
  // An @ is enough to leave the text as it is, since a scheme for web pages would spoil a mail
  // address.
  const bool is_whole = text.find(u"://") != text.npos || text.find(u'@') != text.npos;
  return is_whole ? url : UString(u"https://") + url;
}

}  // namespace qox::PDF
