/*
 * Finds where the glyphs of a text element lie on the page. A glyph is measured in the units of
 * its font, from its outline or, for a Type 3 font, by running its procedure through a ContentBox.
 * The matrices in Glyphs then carry that box to the place of each character. PlaceGlyphs() lists
 * the results one by one, while GetInkBox() unites them and adds the stroke. ContentBox in turn
 * calls GetInkBox() for text, so the two depend on each other.
 */
#include "pdf/glyphs/GlyphBoxes.h"

#include <algorithm>
#include <cmath>

#include "pdf/content/ElementReaderImpl.h"
#include "pdf/font/FontImpl.h"
#include "pdf/glyphs/ContentBox.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

using Box = std::optional<Rect>;

// What glyphs are painted with counts as large as their own space allows.
constexpr double kEdge = 1e7;

Box MeasureProcedure(const Font& font, uint32_t code) {
  // Codes of Type 3 fonts are single bytes, so larger ones have no procedure.
  SDF::Obj* const procedure = code < 256 ? font.GetType3GlyphStream(code) : nullptr;
  if (!procedure) return std::nullopt;
  Rect paper = font.GetBBox();
  paper.Normalize();
  // The owner is what ends the recursion: Type 3 text within a glyph counts with its own GetBBox()
  // and doesn't come back here.
  ContentBox content(ContentBox::glyph, {-kEdge, -kEdge, kEdge, kEdge}, paper);
  ElementReaderImpl reader;
  const IPDFElementReader::Scope scope =
      reader.ScopedBegin(*procedure, SDF::FindDict(font.GetSDFObj(), SDF::N::Resources));
  content.Add(reader);
  return content.Get();
}

Box MeasureOutline(const Font& font, uint32_t code) {
  GlyphOutline outline;
  if (!font.GetGlyphPath(code, outline) || outline.points.size() < 2) return std::nullopt;
  const std::vector<double>& p = outline.points;
  // The box starts at the first point and not at a default Rect, which could draw the origin into
  // it.
  Rect box(p[0], p[1], p[0], p[1]);
  for (size_t i = 0; i + 1 < p.size(); i += 2) box = Unite(box, {p[i], p[i + 1], p[i], p[i + 1]});
  // An outline without width or height gives no box, so its glyph is treated as a blank.
  return box.x1 < box.x2 && box.y1 < box.y2 ? Box(box) : std::nullopt;
}

// The glyphs of one element
class Glyphs {
public:
  explicit Glyphs(const Element& text)
      : m_font(text.GetGState().GetFont()),
        m_is_type3(m_font.GetType() == Font::e_Type3),
        m_to_page(text.GetCTM() * text.GetTextMatrix()) {
    const double size = text.GetGState().GetFontSize();
    // The horizontal scale is a percentage and acts on x alone: 200 at size 10 gives 20 across and
    // 10 up.
    m_size = Matrix2D(size * text.GetGState().GetHorizontalScale() / 100, 0, 0, size);
    // From the units of outlines to text of size 1. Other outlines than those of Type 3 have y
    // running downwards, hence the minus: at 1000 units per em, a y of -700 becomes 0.7.
    m_units = m_is_type3 ? m_font.GetType3FontMatrix()
                         : Matrix2D(1.0 / m_font.GetUnitsPerEm(), 0, 0, -1.0 / m_font.GetUnitsPerEm());
  }

  // In units of the font
  Box GetOutlineBox(uint32_t code) const {
    return m_font.GetImpl().GetOutlineBoxes().Get(
        code, [&] { return m_is_type3 ? MeasureProcedure(m_font, code) : MeasureOutline(m_font, code); });
  }
  Quad Place(const Rect& outline, const CharData& at) const { return ToQuad(outline, PlaceOf(at) * m_units); }
  Quad PlaceCell(const CharData& at) {
    if (!m_height) m_height = GetFontHeight(m_font);
    // Type 3 widths are in the units of the font's matrix, others in thousandths, where 600 means
    // 0.6. A mirrored matrix must not make the advance negative.
    const double unit = m_is_type3 ? std::abs(m_units.m_a) : 0.001;
    return ToQuad({0, m_height->descent, m_font.GetWidth(at.char_code) * unit, m_height->ascent}, PlaceOf(at));
  }

private:
  // Read from right to left: the size comes first, then the character's offset within the text,
  // then the text matrix and the CTM.
  Matrix2D PlaceOf(const CharData& at) const { return m_to_page * Matrix2D(1, 0, 0, 1, at.x, at.y) * m_size; }

  Font m_font;
  bool m_is_type3;
  Matrix2D m_to_page, m_size, m_units;
  std::optional<FontHeight> m_height;
};

// Glyphs of such fonts can be much larger than the size at which text is set: some programs set 40 units at size 0.24.
double GetType3Em(const Font& font, const Matrix2D& units) {
  double widest = 0;
  // A width of 600 with a matrix of 0.001 is 0.6, which is ordinary and gives 1; with a matrix of
  // 1 it gives 600. A font without widths also gives 1.
  for (uint32_t code = 0; code < 256; ++code) widest = std::max(widest, std::abs(font.GetWidth(code) * units.m_a));
  return (widest > 0 && widest < 0.1) || widest > 3 ? widest : 1;
}

}  // namespace

void PlaceGlyphs(const Element& text, std::vector<PlacedGlyph>& placed) {
  placed.clear();
  Glyphs glyphs(text);
  uint32_t offset = 0;
  for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
    const Box outline = glyphs.GetOutlineBox(c->char_code);
    const Quad cell = glyphs.PlaceCell(*c);
    placed.push_back({c->char_code, offset, outline ? glyphs.Place(*outline, *c) : cell, cell});
    // Offsets count bytes, not characters: three codes of two bytes begin at 0, 2 and 4.
    offset += static_cast<uint32_t>(c->bytes);
  }
}

Box GetInkBox(const Element& text) {
  const Glyphs glyphs(text);
  Box result;
  for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
    const Box outline = glyphs.GetOutlineBox(c->char_code);
    if (outline) Extend(result, BoxOf(glyphs.Place(*outline, *c)));
  }
  if (result && text.IsStroked()) {
    // Half of a stroke lies outside the outline. With a line width of 2 and a CTM that scales by
    // 3, the box grows by 3 on each side.
    const double half = text.GetGState().GetLineWidth() / 2;
    const Matrix2D& ctm = text.GetCTM();
    const Rect pen = Rect(0, 0, half, half).Transform(Matrix2D(ctm.m_a, ctm.m_b, ctm.m_c, ctm.m_d));
    result->Inflate(pen.x2 - pen.x1, pen.y2 - pen.y1);
  }
  return result;
}

FontHeight GetFontHeight(const Font& font) {
  FontHeight height{font.GetAscent() / 1000, font.GetDescent() / 1000};
  double em = 1;
  if (font.GetType() == Font::e_Type3) {
    const Matrix2D units = font.GetType3FontMatrix();
    const Rect box = font.GetBBox().Transform(units);
    // A matrix that turns y over swaps the two edges, so the higher one is looked for.
    height = {std::max(box.y1, box.y2), std::min(box.y1, box.y2)};
    em = GetType3Em(font, units);
  }
  const double sum = (height.ascent - height.descent) / em;
  // Heights between 0.3 and 3 em are believed. Others give way to 1.3 em in all, which also covers
  // fonts that state no height.
  return sum > 0.3 && sum < 3 ? height : FontHeight{0.95 * em, -0.35 * em};
}

}  // namespace qox::PDF
