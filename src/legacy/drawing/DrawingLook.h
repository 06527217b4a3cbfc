// How shapes of old slides and sheets look, as new files say it: the children of p:spPr or xdr:spPr. The values are
// options of [MS-ODRAW]; whoever holds the shapes knows what their colours and pictures are.
//
//   WriteLook(tree, properties, shape_code, options, source);
#pragma once

#include "io/schema/Tree.h"
#include "legacy/drawing/ShapeOptions.h"
#include "legacy/drawing/VmlShape.h"

namespace qox::Legacy {

// A stored colour has 8 bits each of red, green and blue. With this flag the lowest 8 bits are a number in the colour
// scheme of a slide or the palette of a workbook.
constexpr uint32_t e_colour_by_number = 0x08000000;

// 0xRRGGBB of a stored colour, which has red in its lowest bits
constexpr uint32_t ToRgb(uint32_t colour) { return (colour & 0xFF) << 16 | (colour & 0xFF00) | (colour >> 16 & 0xFF); }

struct LookSource {
  // Writes a:srgbClr or a:schemeClr. It never gets colours that refer to others of the same shape.
  std::function<const XML::Node&(XML::Tree& tree, const XML::Node& parent, uint32_t colour)> write_colour;
  LinkVmlPicture link_picture;                          // by the number that an option has for it
  std::function<uint8_t(uint32_t number)> get_pattern;  // the mark of a picture that is a pattern (Blip::mark)
};

// Outline, fill and line. `has_usual_fill`: a colour counts where nothing says whether the shape is filled.
// Where letters are the shape (OldWordArt.h), fill and line are theirs, and what is around them has neither.
void WriteLook(XML::Tree& tree, const XML::Node& properties, uint16_t shape_code, const ShapeOptions& options,
               const LookSource& source, bool has_usual_fill = true);

// Each alone. The fill doesn't ask whether there is one.
void WriteOutline(XML::Tree& tree, const XML::Node& properties, uint16_t shape_code, const ShapeOptions& options);
void WriteFill(XML::Tree& tree, const XML::Node& properties, const ShapeOptions& options, const LookSource& source);
void WriteLine(XML::Tree& tree, const XML::Node& properties, const ShapeOptions& options, const LookSource& source);
// Into a line that is there already, as the borders of cells have names of their own
void WriteLineInto(XML::Tree& tree, const XML::Node& line, const ShapeOptions& options, const LookSource& source);

}  // namespace qox::Legacy
