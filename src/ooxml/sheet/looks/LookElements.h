// The parts of looks as styles state them: fonts, fills, borders and alignments.
#pragma once

#include "ooxml/sheet/looks/CellColors.h"
#include "ooxml/sheet/looks/CellLook.h"
#include "ooxml/sheet/looks/ValueFormats.h"

namespace qox::Sheets {

TextLook ReadTextLook(const XML::Node& font, const CellColors& colors);              // of x:font or x:rPr
void ReadBorder(const XML::Node& border, const CellColors& colors, CellLook& look);  // replaces all lines
// Of x:fill; none: it has nothing to fill with. A fill of tables and rules (x:dxf) prefers the colour behind.
std::optional<CellFill> ReadFill(const XML::Node& fill, const CellColors& colors, bool is_differential = false);
CellAlignment ReadAlignment(const XML::Node& alignment);

// What tables and rules (x:dxf) lay over cells. In a range of them, the lines of the look stand at its edges.
struct PartialLook {
  CellLook look;
  std::optional<Layout::Border> between_columns, between_rows;
};
PartialLook ReadPartialLook(const XML::Node& dxf, const CellColors& colors, ValueFormats& formats);

}  // namespace qox::Sheets
