/*
 * Gathers glyphs into a run and writes it as one element once a glyph doesn't fit. Add takes each
 * glyph's place to the page, Continues measures it in ems from the run's origin, and AddGlyph
 * appends its text and index. The last run stays open until the caller calls Finish, which also
 * resets the object.
 */
#include "convert/xps/write/XpsText.h"

#include <algorithm>
#include <cmath>

#include "base/text/XmlEscape.h"
#include "convert/paint/PagePaint.h"
#include "convert/xps/write/XpsMarkup.h"

namespace qox::XPS {

constexpr double kTolerance = 0.002;  // of an em: nobody sees it

bool XpsText::Add(const PDF::Element& text, XpsFont& font, const std::string& fill, const Matrix2D& to_page,
                  std::string& out) {
  const PDF::GState& state = text.GetGState();
  const double size = state.GetFontSize(), width = size * state.GetHorizontalScale() / 100;
  const Matrix2D place = to_page * text.GetCTM() * text.GetTextMatrix();
  const Matrix2D em = place * Matrix2D(width, 0, 0, size);
  // Without an area the matrix has no inverse, and Finish would divide by 0. The negated
  // comparison also catches NaN.
  if (!(std::abs(em.m_a * em.m_d - em.m_b * em.m_c) > 1e-12)) return false;
  for (PDF::CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
    double x = c->x, y = c->y;
    place.Mult(&x, &y);
    if (!Continues(font, fill, em, x, y)) {
      Finish(out);
      m_font = &font;
      m_fill = fill;
      m_em = em;
      m_em.m_h = x;
      m_em.m_v = y;
      m_to_em = m_em.Inverse();
    }
    AddGlyph(font.font.Use(c->char_code));
  }
  return true;
}

// Also brings the pen to the next glyph.
bool XpsText::Continues(const XpsFont& font, const std::string& fill, const Matrix2D& em, double x, double y) {
  if (m_font != &font || m_fill != fill || !PDF::HaveSameDirection(m_em, em)) return false;
  m_to_em.Mult(&x, &y);
  if (std::abs(y) > kTolerance || x < m_last) return false;
  if (std::abs(x - m_next) > kTolerance) {
    // `m_next` follows the rounded advance that is written, so errors don't add up along the line.
    const double advance = std::round((x - m_last) * 1e4) / 1e4;
    m_indices += ',';
    AppendNumber(m_indices, advance * 100, 2);
    m_indices_end = m_indices.size();
    m_next = m_last + advance;
  }
  m_indices += ';';
  return true;
}

void XpsText::AddGlyph(const PDF::ExportFont::Glyph& glyph) {
  // Counts UTF-16 units, so a character outside the basic plane gives "(2:1)", just like a
  // ligature of two letters.
  if (glyph.text.size() > 1) m_indices += '(' + std::to_string(glyph.text.size()) + ":1)";
  if (!glyph.HasOwnCode()) {
    m_indices += std::to_string(glyph.index);
    m_indices_end = m_indices.size();
  }
  m_text += glyph.text;
  m_last = m_next;
  m_next += glyph.advance;
}

void XpsText::Finish(std::string& out) {
  if (!m_font) return;
  out += "<Glyphs";
  AppendAttribute(out, "Fill", m_fill);
  AppendAttribute(out, "FontUri", m_font->part);
  // Usually the em is a square that stands upright, and needs no transform.
  const double size = std::sqrt(std::abs(m_em.m_a * m_em.m_d - m_em.m_b * m_em.m_c));
  // The height is negative because y goes up in the em and down on the page.
  const bool is_upright = PDF::HaveSameDirection(m_em, Matrix2D(size, 0, 0, -size));
  AppendAttribute(out, "FontRenderingEmSize", size, 4);
  AppendAttribute(out, "OriginX", is_upright ? m_em.m_h : 0);
  AppendAttribute(out, "OriginY", is_upright ? m_em.m_v : 0);
  if (!is_upright) AppendMatrix(out, "RenderTransform", m_em * Matrix2D(1 / size, 0, 0, -1 / size));
  // Cuts separators behind the last useful entry: ";,116.7;" becomes ";,116.7".
  m_indices.resize(m_indices_end);
  if (!m_indices.empty()) AppendAttribute(out, "Indices", m_indices);
  const std::string text = ToXMLSafeUtf8(m_text);
  AppendAttribute(out, "UnicodeString", (text.starts_with('{') ? "{}" : "") + XMLEscapeAttribute(text));
  out += "/>\n";
  *this = {};
}

}  // namespace qox::XPS
