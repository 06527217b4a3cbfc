// The text of a page as people read it, with the place and the style of each character. It never changes, so that
// extractor, search and highlights can share it.
//
// `lines` is one array of numbers, which C callers walk by pointers. It begins with the number of lines; then each line
// is followed by its words:
//
//   line   words (below 0: turned), length of the record, flow, paragraph (0: none), flags, x1 y1 x2 y2,
//          and 8 numbers of the corners of a turned line
//   word   glyphs, first unit, units, x1 x2,                     then x1 x2 a glyph
//     of a turned line:
//          glyphs, first unit, units, x1 y1 x2 y2, 8 of corners, then 8 a glyph
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "text/layout/Blocks.h"
#include "text/zones/PageStructure.h"

namespace qox::PDF::Text {

enum LineField : uint8_t {
  e_word_count,
  e_line_length,
  e_flow,
  e_paragraph,
  e_line_flags,
  e_line_box,
  e_simple_line_size = 9,
  e_line_quad = 9,
  e_turned_line_size = 17
};
enum WordField : uint8_t {
  e_glyph_count,
  e_text_begin,
  e_text_length,
  e_word_box,
  e_simple_word_size = 5,
  e_word_quad = 7,
  e_turned_word_size = 15
};
constexpr int kEndsWithHyphen = 1;  // a line flag
constexpr int32_t kBlankPosition = -1,
                  kBreakPosition = -2;  // of units that aren't in the content; see also kZonePosition

struct PageText {
  std::u16string units;            // a space behind each word, a line feed behind each line
  std::vector<int32_t> positions;  // a unit: where its code begins among the bytes of all text that the page shows
  std::vector<Quad> quads;         // a unit
  std::vector<uint32_t> style_of;  // a unit
  std::vector<Style> styles;
  std::vector<double> lines;
  uint32_t word_count = 0;
  bool lacks_invisible = false;                    // it had text without ink, which nobody wanted
  std::shared_ptr<const PageStructure> structure;  // of a page with recognized zones, else null

  void Clear() noexcept;  // its memory stays
  size_t LineCount() const noexcept { return lines.empty() ? 0 : static_cast<size_t>(lines[0]); }
};

// Writes lines one after the other.
class PageTextWriter {
public:
  PageTextWriter(PageText& text, uint32_t options);
  void Reserve(size_t glyphs);  // for about so many, and the blanks between them
  void BeginFlow() noexcept { ++m_flow; }
  void BeginParagraph() noexcept { m_paragraph = ++m_paragraph_count; }
  void EndParagraph() noexcept { m_paragraph = 0; }
  void BeginLine(const Quad& quad, bool is_turned);
  void Add(const Glyph& glyph, const Style& style);
  void EndWord() { EndWord(u' ', kBlankPosition); }
  void EndLine();

private:
  void EndWord(char16_t separator, int32_t position);
  void Append(char16_t unit, int32_t position, const Quad& quad);
  void SetStyle(const Style& style);
  bool EndsWithHyphen() const;

  PageText& m_text;
  uint32_t m_options;
  uint32_t m_flow = 0, m_paragraph = 0, m_paragraph_count = 0, m_style = 0;
  bool m_is_turned = false;
  size_t m_line = 0;           // where its record begins
  size_t m_word = 0;           // its first unit
  std::vector<Quad> m_glyphs;  // of the open word
};

bool IsHyphen(char16_t unit) noexcept;

}  // namespace qox::PDF::Text
