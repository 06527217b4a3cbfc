/*
 * Creates text marks and translates their areas between the two orders of corners: what callers
 * read passes through InTurn, and SetQuadPoint puts the corners back crosswise where the file has
 * them so. It also keeps the annotation's rectangle around the areas, and ResizeTextMarkup moves
 * each area along with a new rectangle.
 */
#include "annots/marks/TextMarkup.h"

#include "annots/PointArray.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

// Whether both points lie on the same side of the line through a and b.
bool IsSameSide(Point p, Point q, Point a, Point b) { return (Cross(p - b, b - a) < 0) == (Cross(q - b, b - a) < 0); }

// Two of its sides cross.
bool IsCrossed(const Quad& q) { return !IsSameSide(q[3], q[0], q[1], q[2]) && !IsSameSide(q[1], q[2], q[3], q[0]); }

// An area that isn't crossed passes unchanged, so both orders are understood. Crosswise undoes the
// swap.
Quad InTurn(const Quad& q) { return IsCrossed(q) ? Quad{q[2], q[3], q[1], q[0]} : q; }
Quad Crosswise(const Quad& q) { return {q[3], q[2], q[0], q[1]}; }

}  // namespace

TextMarkup TextMarkup::CreateHighlight(SDF::Document& doc, const Rect& rect) {
  TextMarkup mark(Annot::Create(doc, e_highlight, rect));
  mark.SetQuadPoint(0, ToQuad(rect, {}));
  return mark;
}

TextMarkup TextMarkup::CreateUnderline(SDF::Document& doc, const Rect& rect) {
  TextMarkup mark(Annot::Create(doc, e_underline, rect));
  mark.SetColor(ColorPt(1, 0, 0));
  return mark;
}

Quad TextMarkup::GetQuadPoint(uint32_t index) const { return InTurn(ReadQuad(*this, index, GetRect())); }

std::vector<Quad> TextMarkup::GetQuadPoints() const {
  std::vector<Quad> quads = ReadQuads(*this, GetRect());
  for (Quad& quad : quads) quad = InTurn(quad);
  return quads;
}

void TextMarkup::SetQuadPoint(uint32_t index, const Quad& quad) {
  const Quad in_turn = InTurn(quad);
  // Has to be known before the write, which may create the first area. A mark without areas gets
  // the crosswise order, others keep that of area 0.
  const bool is_crosswise = !HasQuads(*this) || IsCrossed(ReadQuad(*this, 0, {}));
  WriteQuad(*this, index, is_crosswise ? Crosswise(in_turn) : in_turn);
  IncludeRect(BoxOf(Lengthen(in_turn, 0.03 * Length(quad[3] - quad[0]))));
}

void ResizeTextMarkup(Annot annot, const Rect& rect) {
  TextMarkup mark(annot);
  const std::vector<Quad> quads = mark.GetQuadPoints();
  // Taken before ResizeMarkup, as MovePoint maps from the old rectangle to the new one.
  const Rect old = mark.GetRect();
  ResizeMarkup(annot, rect);
  for (uint32_t i = 0; i < quads.size(); ++i) {
    Quad moved;
    std::ranges::transform(quads[i], moved.begin(), [&](Point corner) { return MovePoint(corner, old, rect); });
    mark.SetQuadPoint(i, moved);
  }
}

Quad Lengthen(const Quad& q, double by) {
  const Point line = q[1] - q[0];
  const double length = Length(line);
  // Ends that coincide give no direction, and the division below would be by 0.
  if (!(length > 0)) return q;
  const Point step = line * (by / length);
  return {q[0] - step, q[1] + step, q[2] + step, q[3] - step};
}

}  // namespace qox::PDF
