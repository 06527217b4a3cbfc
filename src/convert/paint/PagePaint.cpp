/*
 * Answers what a writer has to know of an element's graphics state and matrices: the colour to
 * show, whether a matrix keeps shapes, which outline a text has. The functions keep no state
 * between calls. A text clip takes two steps: the glyph outlines are gathered in the element's own
 * space, and the element's transform and the page's are applied only when they become markup.
 */
#include "convert/paint/PagePaint.h"

#include <cmath>

#include "base/core/Exception.h"
#include "convert/paint/PathMarkup.h"
#include "pdf/doc/PDFDocInfo.h"
#include "render/draw/PDFRasterizer.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

bool Overprints(const PDFDoc& doc, uint32_t mode) {
  if (mode != PDFRasterizer::e_op_pdfx_on) return mode == PDFRasterizer::e_op_on;
  return PDFDocInfo(doc.GetDocument().GetObj(0)).IsPDFX();
}

bool IsPattern(const ColorSpace& space) { return space && space.GetType() == ColorSpace::e_pattern; }

bool IsNone(const ColorSpace& space) {
  if (!space) return false;
  const ColorSpace::Type type = space.GetType();
  return (type == ColorSpace::e_separation || type == ColorSpace::e_device_n) && space.IsNone();
}

std::optional<double> GetEvenScale(const Matrix2D& m) {
  const double x = std::hypot(m.m_a, m.m_b), y = std::hypot(m.m_c, m.m_d);
  // Both axes must come out equally long and at right angles, within a thousandth. (2, 0, 0, -2)
  // gives 2 and (2, 0, 0, 3) gives nothing. A matrix of zeros passes this test, so x > 0 has to
  // turn it away.
  const bool is_even = std::abs(x - y) <= 1e-3 * x && std::abs(m.m_a * m.m_c + m.m_b * m.m_d) <= 1e-3 * x * y;
  return is_even && x > 0 ? std::optional(x) : std::nullopt;
}

bool KeepsUpright(const Matrix2D& m) { return (m.m_b == 0 && m.m_c == 0) || (m.m_a == 0 && m.m_d == 0); }

bool HaveSameDirection(const Matrix2D& a, const Matrix2D& b) {
  // It grows with the matrix, so that large and small texts are judged alike. Offsets aren't
  // compared.
  const double tolerance = 1e-4 * (std::abs(a.m_a) + std::abs(a.m_b));
  const auto is_near = [&](double x, double y) { return std::abs(x - y) <= tolerance; };
  return is_near(a.m_a, b.m_a) && is_near(a.m_b, b.m_b) && is_near(a.m_c, b.m_c) && is_near(a.m_d, b.m_d);
}

ColorPt GetScreenColor(const GState& state, bool fill) {
  ColorPt rgb(0, 0, 0);
  try {
    (fill ? state.GetFillColorSpace() : state.GetStrokeColorSpace())
        .Convert2RGB(fill ? state.GetFillColor() : state.GetStrokeColor(), rgb);
  } catch (const Common::Exception&) {
  }
  return rgb;
}

GlyphOutline GetTextOutline(const Element& text) {
  GlyphOutline outlines;
  const GState& state = text.GetGState();
  const double size = state.GetFontSize(), unit = 1. / state.GetFont().GetUnitsPerEm();
  // At size 12, a horizontal scale of 100 and 1000 units per em, a glyph unit becomes 0.012 wide
  // and -0.012 high: y is turned over.
  const Matrix2D glyph(size * state.GetHorizontalScale() / 100 * unit, 0, 0, -size * unit);
  for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
    const Matrix2D place = text.GetTextMatrix() * Matrix2D(1, 0, 0, 1, c->x, c->y) * glyph;
    GlyphOutline outline;
    if (!state.GetFont().GetGlyphPath(c->char_code, outline, true, &place)) continue;
    outlines.codes.insert(outlines.codes.end(), outline.codes.begin(), outline.codes.end());
    outlines.points.insert(outlines.points.end(), outline.points.begin(), outline.points.end());
  }
  return outlines;
}

std::string GetTextClip(const Element& text, const Matrix2D& to_page) {
  constexpr uint32_t kInvisible = 3;
  const GState& state = text.GetGState();
  // Text render modes from 4 on add the text to the clip. Type 3 glyphs are content streams and
  // have no outline to clip with.
  if (state.GetTextRenderMode() <= kInvisible || !state.GetFont() || state.GetFont().GetType() == Font::e_Type3)
    return {};
  const GlyphOutline outlines = GetTextOutline(text);
  return GetGeometry({outlines.codes, outlines.points}, to_page * text.GetCTM(), false);
}

}  // namespace qox::PDF
