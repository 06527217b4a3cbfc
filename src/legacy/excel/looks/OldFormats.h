// How cells of old Excel files look, as the styles and the shared texts of today's workbooks.
//
//   font         16 bits height in 1/20 points; flags: 1 italic, 3 struck out, 4 outlined, 5 shadow; colour, 700: bold,
//                1 superscript, 2 subscript; 8 bits each: underline, family, character set, unused; the name
//   cell format  16 bits each: font, number format, flags; 8 bits alignment and 8 bits rotation, 16 bits indent, then
//                lines, colours and the fill
//   more of it   from byte 14 on 16 bits number of the cell format, from 18 on number of properties; each: 16 bits
//                kind, 16 bits size, a colour
//   colour       16 bits kind: 1 of the palette, 2 red, green and blue, 3 of the theme; 16 bits tint, 32 bits value
//
// The formats of cells keep their numbers. Fonts do, too, but for those from 5 on, as no font has the number 4.
#pragma once

#include "io/opc/OfficePackage.h"
#include "legacy/excel/file/OldWorkbook.h"

namespace qox::Legacy {

struct OldColour {
  enum Kind : uint16_t { e_automatic = 0, e_palette = 1, e_rgb = 2, e_theme = 3, e_none = 4 };

  uint16_t kind = e_none;
  int16_t tint = 0;  // to white, or less than 0: to black; the most is 32767
  uint32_t value = 0;

  static OldColour FromPalette(uint32_t index) { return {e_palette, 0, index}; }
};
constexpr uint32_t kUsualInk = 0x7FFF;  // of the palette: what the system writes with

OldColour ReadColour(ByteReader& reader);
void SetColour(XML::Tree& tree, const XML::Node& element, const OldWorkbook& workbook, const OldColour& colour);

struct OldFont {
  std::string name;
  uint16_t height = 0;  // 1/20 points
  uint16_t colour = kUsualInk;
  uint8_t script = 0, underline = 0, family = 0, char_set = 0;
  bool is_bold = false, is_italic = false, is_struck = false, is_outlined = false, has_shadow = false;
};
OldFont ReadFont(const OldWorkbook& workbook, size_t number);  // of the file

XML::Token GetLineStyle(uint32_t style);
XML::Token GetPattern(uint32_t pattern);

// How rules and tables change cells: one of each in the styles, in this order
struct PartialFormat {
  Bytes format, more;
};

XML::Tree MakeSheetStyles(const OldWorkbook& workbook, const std::vector<PartialFormat>& partial);

void AddSharedTexts(opc::Part& workbook_part, const std::shared_ptr<const OldWorkbook>& workbook);
// Into x:si or x:is
void PutText(XML::Tree& tree, const XML::Node& element, const OldWorkbook& workbook, const FormattedText& text);

}  // namespace qox::Legacy
