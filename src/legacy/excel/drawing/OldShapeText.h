// Texts of shapes on old Excel sheets, as those of today's drawings.
#pragma once

#include "io/schema/Tree.h"
#include "legacy/drawing/ShapeOptions.h"
#include "legacy/excel/drawing/OldObjects.h"
#include "legacy/excel/file/OldWorkbook.h"

namespace qox::Legacy {

// An a:rPr or the like in this font of the file
void SetTextFont(XML::Tree& tree, const XML::Node& properties, const OldWorkbook& workbook, size_t font);

// Paragraphs end with their lines.
void PutParagraphs(XML::Tree& tree, const XML::Node& body, const OldWorkbook& workbook, const FormattedText& text,
                   uint8_t across);

// The xdr:txBody
void PutShapeText(XML::Tree& tree, const XML::Node& shape, const OldWorkbook& workbook, const OldObjectText& text,
                  const ShapeOptions& options);

}  // namespace qox::Legacy
