// The area that an element covers, in the space that its CTM leads to. Where the exact outline would be costly, the
// box is generous: control points of curves count, and so do the ascent and descent of fonts.
#include <algorithm>
#include <cmath>
#include <optional>

#include "pdf/content/Element.h"
#include "pdf/content/MatrixEntry.h"
#include "pdf/content/Type3Glyphs.h"
#include "pdf/font/Font.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/RectArray.h"

namespace qox::PDF {
namespace {

// How far a stroke of width 0 or less reaches to each side. It is added behind the CTM, so that no
// scaling changes it.
constexpr double kHairline = 0.001;

// Grows around the points it is given. Until the first one it holds nothing, which keeps an empty
// path apart from one that lies at the origin.
class Extent {
public:
  void Add(double x, double y) {
    m_box = m_box ? Rect(std::min(m_box->x1, x), std::min(m_box->y1, y), std::max(m_box->x2, x), std::max(m_box->y2, y))
                  : Rect(x, y, x, y);
  }
  // Two opposite corners are enough, in whatever order, since each coordinate is compared by
  // itself.
  void Add(const Rect& r) {
    Add(r.x1, r.y1);
    Add(r.x2, r.y2);
  }
  const std::optional<Rect>& Get() const noexcept { return m_box; }

private:
  std::optional<Rect> m_box;
};

// A place that the path only goes to at its end draws nothing.
std::optional<Rect> GetPathExtent(const Element& path) {
  Extent extent;
  const std::span<const uint8_t> codes = path.GetPathTypes();
  std::span<const double> points = path.GetPathPoints();
  for (size_t i = 0; i < codes.size(); ++i) {
    const size_t count = GetPointNumbers(codes[i]);
    // With fewer points than the codes call for, the whole path has no box, not just its rest.
    if (points.size() < count) return std::nullopt;
    if (codes[i] == e_rect) {
      // A rectangle is stored as corner, width and height, and either size may be negative: 10 20
      // 30 -5 gives the corners (10, 20) and (40, 15).
      extent.Add({points[0], points[1], points[0] + points[2], points[1] + points[3]});
    } else if (codes[i] != e_moveto || i + 1 < codes.size()) {
      for (size_t k = 0; k < count; k += 2) extent.Add(points[k], points[k + 1]);
    }
    points = points.subspan(count);
  }
  return extent.Get();
}

// Only where a line that is neither upright nor level meets another one, its corner may stick out.
bool HasSharpCorners(const Element& path) {
  const std::span<const uint8_t> codes = path.GetPathTypes();
  if (codes.size() == 2 && codes[0] == e_moveto && codes[1] == e_lineto) return false;
  // Read without a check of the length: GetPathBox calls GetPathExtent first, which gives up when
  // there are too few points.
  const double* p = path.GetPathPoints().data();
  Point start, at;
  // Sees the current value of `at`, so it judges the line from wherever the pen is by then.
  const auto is_slanted = [&at](Point to) { return at.x != to.x && at.y != to.y; };
  for (const uint8_t code : codes) {
    if (code == e_cubicto || code == e_conicto) return true;
    if (code == e_closepath) {
      // Closing draws a line back to the start, which may be slanted even if no other line is.
      if (is_slanted(start)) return true;
      at = start;
    } else if (code == e_lineto) {
      if (is_slanted({p[0], p[1]})) return true;
      at = {p[0], p[1]};
    } else {
      // A rectangle comes here as well as a move: its sides are level and upright, so only its
      // first corner matters, for the lines that follow.
      start = at = {p[0], p[1]};
    }
    p += GetPointNumbers(code);
  }
  return false;
}

bool GetPathBox(const Element& path, Rect& box) {
  const std::optional<Rect> extent = GetPathExtent(path);
  if (!extent) return false;
  box = *extent;
  const GState& state = path.GetGState();
  const double width = state.GetLineWidth();
  if (path.IsStroked() && width > 0) {
    const bool is_mitered = state.GetLineJoin() == 0 && state.GetMiterLimit() > 1 && HasSharpCorners(path);
    // A mitred corner may reach out by the miter limit times half the width: width 2 and limit 10
    // give 10, where a plain line gives 1. This is added before the transform, as the line width
    // is measured in the space of the path.
    const double half = width * (is_mitered ? state.GetMiterLimit() : 1) / 2;
    box.Inflate(half, half);
  }
  box = box.Transform(path.GetCTM());
  if (path.IsStroked() && width <= 0) box.Inflate(kHairline, kHairline);
  return true;
}

bool GetObjectBox(const Element& element, Rect& box) {
  const SDF::Obj* object = element.GetXObject();
  SDF::Obj* array = SDF::FindArray(object, SDF::N::BBox);
  if (!array || array->Size() != 4) return false;
  box = SDF::RectArray(array);
  box.Normalize();
  // The box of a shading lies in the space it is painted in; the matrix of a shading is for its domain.
  box = box.Transform(element.GetType() == Element::e_form ? element.GetCTM() * GetMatrixEntry(object)
                                                           : element.GetCTM());
  return true;
}

// In text space.
bool GetTextExtent(const Element& text, const Font& font, Rect& box) {
  const CharIterator end = text.GetCharIteratorEnd();
  CharIterator c = text.GetCharIterator();
  const double size = text.GetGState().GetFontSize();
  // Needs a first character, which GetTextBox has made sure of.
  const double x = c->x, y = c->y;
  if (font.GetType() == Font::e_Type3) {
    const Rect stated = font.GetBBox();
    // A stated box without height says nothing, so the glyphs themselves are measured.
    const Rect glyphs = stated.y1 == stated.y2 ? GetType3GlyphsBox(font) : stated;
    const Rect glyph = glyphs.Transform(Matrix2D(size, 0, 0, size) * font.GetType3FontMatrix());
    if (glyph.y1 == glyph.y2) return false;
    double last = x;
    for (; c != end; c.Next()) last = c->x;
    // The glyph box is laid at the first and the last character, and the result spans both.
    box = {x + glyph.x1, y + glyph.y1, last + glyph.x2, y + glyph.y2};
    return true;
  }
  double ascent = font.GetAscent(), descent = font.GetDescent();
  // Fonts whose ascent and descent are practically equal get usual values, in thousandths of the
  // font size: at size 12, the text reaches from 4.2 below its baseline to 11.4 above.
  if (std::fabs(ascent - descent) < 1) ascent = 950, descent = -350;
  ascent *= size / 1000;
  descent *= size / 1000;
  if (font.IsHorizontalMode()) {
    box = {x, y + descent, x + text.GetTextLength(), y + ascent};
    return true;
  }
  // In vertical writing each character has its own place, so the box is gathered one by one.
  Extent extent;
  for (; c != end; c.Next())
    extent.Add({c->x, c->y + descent, c->x + font.GetWidth(c->char_code) * size / 1000, c->y + ascent});
  box = *extent.Get();
  return true;
}

bool GetTextBox(const Element& text, Rect& box) {
  const GState& state = text.GetGState();
  if (text.GetCharIterator() == text.GetCharIteratorEnd() || text.GetTextLength() == 0) return false;
  if (!GetTextExtent(text, state.GetFont(), box)) return false;
  const Matrix2D& ctm = text.GetCTM();
  box = box.Transform(ctm * text.GetTextMatrix());
  if (!text.IsStroked()) return true;
  const double width = state.GetLineWidth() * (state.GetLineJoin() == 0 ? std::max(state.GetMiterLimit(), 1.0) : 1);
  constexpr double kDiagonal = 0.707106781;
  // The box is already behind the CTM, so the line width has to be scaled to match: m_a and m_d of
  // 2, with m_b and m_c of 0, give a scale of 2, and a width of 3 without mitres then adds 3 on
  // each side.
  const double scale = std::hypot(kDiagonal * (ctm.m_a + ctm.m_b), kDiagonal * (ctm.m_c + ctm.m_d));
  const double half = width > 0 ? width / 2 * scale : kHairline;
  box.Inflate(half, half);
  return true;
}

bool GetAnyBox(const Element& element, Rect& box) {
  switch (element.GetType()) {
    case Element::e_path:
      return GetPathBox(element, box);
    case Element::e_text:
      return GetTextBox(element, box);
    case Element::e_image:
    case Element::e_inline_image:
      // An image fills the unit square of its space: scaled to 200 by 100 and moved to (50, 50),
      // it covers (50, 50) to (250, 150).
      box = Rect(0, 0, 1, 1).Transform(element.GetCTM());
      return true;
    case Element::e_shading:
    case Element::e_form:
      return GetObjectBox(element, box);
    default:
      return false;
  }
}

}  // namespace

// The box is cleared first, and the helpers write to it only once they are sure of a result, so
// after false it holds its default.
bool Element::GetBBox(Rect& box) const {
  box = {};
  return GetAnyBox(*this, box);
}

}  // namespace qox::PDF
