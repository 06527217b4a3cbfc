/*
 * Gathers glyphs into lines and writes each line as one text element. Add() places every glyph on
 * the page, asks Continues() whether it fits the open line, and otherwise lets Finish() write that
 * line before it begins another. The open line outlives the call, so that several text elements of
 * the page can share it. The caller therefore has to call Finish() after the last text, and before
 * it writes anything that must come behind the text.
 */
#include "convert/svg/paint/SvgText.h"

#include <cmath>

#include "base/text/UString.h"
#include "base/text/XmlEscape.h"
#include "convert/paint/PagePaint.h"
#include "convert/paint/PathMarkup.h"
#include "convert/svg/SvgMarkup.h"

namespace qox::SVG {
namespace {

constexpr double kTolerance = 0.002;  // of the font's size: nobody sees it

void AppendCharacter(std::string& out, char32_t code) {
  char text[16];
  XMLEscapeChar(code, text, sizeof text);
  out += text;
}

std::string GetFontRule(const SvgFont& font, double size) {
  std::string rule = "font-family:" + font.family + ";" + font.looks + "font-size:";
  PDF::AppendNumber(rule, size);
  return rule + "px;";
}

}  // namespace

void SvgText::Add(const PDF::Element& text, SvgFont& font, const std::string& paint, const Matrix2D& to_page,
                  const SvgOptions& options, SvgDefinitions& definitions, std::string& out) {
  const PDF::GState& state = text.GetGState();
  const double scale = state.GetFontSize(), wide = scale * state.GetHorizontalScale() / 100;
  const Matrix2D place = to_page * text.GetCTM() * text.GetTextMatrix();
  // The second column of the matrix is where a unit of height goes, so this is the size in pixels:
  // 12 under a matrix that doubles is 24.
  const double size = std::abs(scale) * std::hypot(place.m_c, place.m_d);
  // Written so that a size that is not a number fails as well.
  if (!(size > 1e-6) || wide == 0) return;
  // Takes the size out of the matrix, as the style rule has it, and turns the y axis, which points
  // down in SVG. With scale 12 and a place of (2, 0, 0, -2), size is 24 and both factors are 0.5
  // in amount, which leaves the identity.
  Matrix2D line = place * Matrix2D(wide / size, 0, 0, -scale / size);
  if (!(std::abs(line.m_a * line.m_d - line.m_b * line.m_c) > 1e-9)) return;  // it has no width
  const bool is_upright = PDF::HaveSameDirection(line, {});
  if (is_upright) line = {};
  const std::string classes = definitions.GetClass(SvgDefinitions::paint, paint) + ' ' +
                              definitions.GetClass(SvgDefinitions::text, GetFontRule(font, size));
  for (PDF::CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
    Point at{c->x, c->y};
    place.Mult(&at.x, &at.y);
    if (!Continues(classes, line, at, options.places_glyphs)) {
      Finish(out);
      m_classes = classes;
      m_size = size;
      // A turned line has its origin at its first glyph; an upright one keeps the coordinates of
      // the page.
      m_line = is_upright ? line : Matrix2D(line.m_a, line.m_b, line.m_c, line.m_d, at.x, at.y);
      m_to_line = m_line.Inverse();
      Point begin = at;
      m_to_line.Mult(&begin.x, &begin.y);
      m_y = begin.y;
    }
    m_to_line.Mult(&at.x, &at.y);
    AddGlyph(font.font.Use(c->char_code), at.x, options);
    if (options.writes_single_texts) Finish(out);
  }
}

bool SvgText::Continues(const std::string& classes, const Matrix2D& line, Point at, bool places_glyphs) const {
  if (m_size == 0 || m_classes != classes || !PDF::HaveSameDirection(m_line, line)) return false;
  m_to_line.Mult(&at.x, &at.y);
  if (std::abs(at.y - m_y) > kTolerance * m_size) return false;
  // At 24 pixels, a glyph may be 1.2 pixels off before a new line begins.
  constexpr double kNear = 0.05;  // of the font's size, that glyphs may be moved
  return places_glyphs || std::abs(at.x - m_next) <= kNear * m_size;
}

// Without fonts of its own, the text may have several characters for a glyph.
void SvgText::AddGlyph(const PDF::ExportFont::Glyph& glyph, double x, const SvgOptions& options) {
  const auto add = [&](char32_t code, double place) {
    if (m_places.empty() || options.places_glyphs) {
      if (!m_places.empty()) m_places += ',';
      PDF::AppendNumber(m_places, place);
    }
    AppendCharacter(m_text, code);
  };
  constexpr double kWordGap = 0.1;  // of the font's size
  const double advance = glyph.advance * m_size;
  // At 24 pixels, a gap of 2.4 makes a blank. Without places for the glyphs this doesn't happen,
  // since Continues() ends the line at half that gap.
  if (!m_text.empty() && !m_has_blank && !glyph.IsBlank() && x - m_next >= kWordGap * m_size) add(' ', m_next);
  m_has_blank = glyph.IsBlank();
  if (options.has_fonts) {
    add(glyph.code, x);
  } else {
    const std::u32string codes = UString(glyph.text).ConvertToUtf32();
    // The characters share the width of the glyph: "fi" at 100 with an advance of 12 puts f at 100
    // and i at 106.
    for (size_t i = 0; i < codes.size(); ++i)
      add(codes[i], x + advance * static_cast<double>(i) / static_cast<double>(codes.size()));
  }
  m_next = x + advance;
}

// The reset at the end makes m_size 0 again, so a second call writes nothing.
void SvgText::Finish(std::string& out) {
  if (m_size == 0) return;
  out += "<text";
  AppendTransform(out, "transform", m_line);
  PDF::AppendAttribute(out, "x", m_places);
  PDF::AppendAttribute(out, "y", m_y);
  PDF::AppendAttribute(out, "class", m_classes);
  out += ">" + m_text + "</text>\n";
  *this = {};
}

}  // namespace qox::SVG
