// Texts as runs of glyphs. What stands on one line, in one font and colour, becomes one run, wherever its letters are:
//
//   <Glyphs Fill="#000000" FontUri="/..." FontRenderingEmSize="16" OriginX="96" OriginY="96"
//           Indices=",61.5;(2:1)17;" UnicodeString="Office"/>
//
// An entry of the indices says what isn't usual: how many characters stand for the glyph, its number, and how far the
// next one is, in hundredths of an em. Without a number, the character map of the font knows the glyph.
#pragma once

#include <string>

#include "convert/xps/write/XpsFonts.h"
#include "pdf/content/Element.h"

namespace qox::XPS {

class XpsText {
public:
  // Runs that are complete go into `out`. False when nothing of the text has a size.
  bool Add(const PDF::Element& text, XpsFont& font, const std::string& fill, const Matrix2D& to_page, std::string& out);
  void Finish(std::string& out);
  bool IsEmpty() const noexcept { return !m_font; }

private:
  bool Continues(const XpsFont& font, const std::string& fill, const Matrix2D& em, double x, double y);
  void AddGlyph(const PDF::ExportFont::Glyph& glyph);

  XpsFont* m_font = nullptr;  // null: there is no run
  std::string m_fill;
  Matrix2D m_em;                  // from ems around the run's origin to the page
  Matrix2D m_to_em;               // back
  double m_last = 0, m_next = 0;  // where the last glyph begins and, as it is written, ends, in ems
  std::u16string m_text;
  std::string m_indices;
  size_t m_indices_end = 0;  // behind the last entry that says something
};

}  // namespace qox::XPS
