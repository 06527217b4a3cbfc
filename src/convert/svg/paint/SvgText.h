// Texts as lines of glyphs, each in its place. What stands on one line, in one font and colour, becomes one element,
// with blanks where the page leaves room between words without having one:
//
//   <text x="72,78.4,83" y="96" class="ps00 ps20">abc</text>
#pragma once

#include "convert/svg/paint/SvgDefinitions.h"
#include "convert/svg/paint/SvgFonts.h"
#include "pdf/content/Element.h"

namespace qox::SVG {

class SvgText {
public:
  // Lines that are complete go into `out`.
  void Add(const PDF::Element& text, SvgFont& font, const std::string& paint, const Matrix2D& to_page,
           const SvgOptions& options, SvgDefinitions& definitions, std::string& out);
  void Finish(std::string& out);

private:
  bool Continues(const std::string& classes, const Matrix2D& line, Point at, bool places_glyphs) const;
  void AddGlyph(const PDF::ExportFont::Glyph& glyph, double x, const SvgOptions& options);

  std::string m_classes;
  Matrix2D m_line, m_to_line;  // from pixels of the line to those of the page, and back
  double m_size = 0;           // of the font; 0: there is no line
  double m_y = 0, m_next = 0;  // where the next glyph belongs when it isn't moved
  bool m_has_blank = false;    // at the end of the text
  std::string m_places, m_text;
};

}  // namespace qox::SVG
