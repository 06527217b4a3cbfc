// Writes the structure of a page's text as HTML that flows:
//
//   <p dir="ltr" class="s1 f0" style="font-size:12pt;color:#000000;">Text <span style="font-size:9pt;">of</span>
//   ...</p>
//
// Lines join to paragraphs, and a word that a hyphen divides is in one piece again.
#pragma once

#include <string>
#include <vector>

#include "convert/html/pages/HtmlFonts.h"
#include "convert/html/reflow/PageGlyphs.h"
#include "convert/html/reflow/ReflowMarks.h"
#include "convert/html/reflow/ReflowOptions.h"
#include "render/draw/PDFDraw.h"
#include "text/structure/StructureWalk.h"

namespace qox::HTML {

// What the text of a page is written with
struct ReflowSource {
  const PDF::Page& page;
  const PageGlyphs& glyphs;
  HtmlFonts& fonts;
  ReflowMarks& marks;
  const ReflowOptions& options;
};

class ReflowWriter final : public PDF::Text::iStructureTaker {
public:
  // The figures are sorted from top to bottom.
  ReflowWriter(const ReflowSource& source, std::vector<Rect> figures);

  std::string Finish();
  // The areas of all letters, as callers count them; those of blanks are all zeros.
  std::vector<Quad> TakeLetters() noexcept { return std::move(m_letters); }

  // iStructureTaker
  void BeginParagraph() override {}
  void EndParagraph() override { EndText(); }
  void Add(const PDF::Text::LineView& line) override;
  void Add(const PDF::Text::Zone& zone) override;
  void BeginTable(const PDF::Text::Table& table) override;
  void BeginRow() override { m_markup += "<tr>"; }
  void BeginCell(const PDF::Text::TableCell* cell) override;
  void EndCell() override { m_markup += "</td>"; }
  void EndRow() override { m_markup += "</tr>\n"; }
  void EndTable() override { m_markup += "</table>\n"; }

private:
  using Style = PDF::Text::Style;
  using Marks = std::vector<uint32_t>;  // see ReflowMarks

  struct Look {
    const Style* style = nullptr;
    bool is_forced = false;  // from right to left, whatever browsers take the codes for
    friend bool operator==(const Look&, const Look&) = default;
  };
  // A glyph, a blank between words, or a zone among them
  struct Piece {
    size_t unit;  // of the page's text
    const Style* style;
    std::u32string codes;  // of a blank or a zone: none
    const PDF::Text::Zone* zone = nullptr;
    bool is_right_to_left = false;
  };

  std::vector<Piece> ReadLine(const PDF::Text::LineView& line, std::u16string_view units) const;
  std::u32string GetCodes(std::u16string_view letters, int32_t position) const;
  bool BeginsParagraph(const PDF::Text::LineView& line) const;
  bool NeedsBlank(const std::vector<Piece>& line) const;
  void Write(const std::vector<Piece>& line, const PDF::Text::PageText& text, const Marks& marks);
  void Write(const std::u32string& codes, const Look& look, const Marks& marks, const Quad& area);

  void OpenText(const Style* style);
  void EndText();
  void SetLook(const Look& look, const Marks& marks);
  std::string GetClass(const Style* style) const;
  std::string GetAttributes(const Look& look) const;  // where it differs from the paragraph
  void OpenMarks();
  void CloseMarks();

  void PlaceFigures(const Rect* line);  // those above the line; null: the rest
  void Draw(const PDF::Text::Zone& zone);
  std::string GetBox(const Rect& box) const;  // as an attribute, where it is wanted

  ReflowSource m_source;
  Matrix2D m_upright;
  std::vector<Rect> m_figures;
  std::vector<bool> m_are_placed;
  PDF::PDFDraw m_draw{192};  // pixels an inch: twice what browsers show
  std::string m_markup;
  std::vector<Quad> m_letters;

  // The paragraph that is open
  bool m_is_open = false, m_right_to_left = false, m_has_span = false;
  const Style* m_paragraph = nullptr;
  Look m_look;
  Marks m_marks;
  std::u32string m_end;                              // its last letters
  const Style *m_line = nullptr, *m_last = nullptr;  // of the last line: that of most of it, and of its end
  std::vector<Rect> m_boxes;                         // of its lines
};

}  // namespace qox::HTML
