// Texts of shapes and charts of old Excel files, as those of today's drawings.
#pragma once

#include "io/schema/Tree.h"
#include "legacy/excel/file/OldWorkbook.h"

namespace qox::Legacy {

enum TextPlace : uint8_t { e_begin = 1, e_middle = 2, e_end = 3, e_justified = 4, e_distributed = 7 };

// An a:rPr or the like in this font of the file
void SetTextFont(XML::Tree& tree, const XML::Node& properties, const OldWorkbook& workbook, size_t font);

// Each line is one.
void PutParagraphs(XML::Tree& tree, const XML::Node& body, const OldWorkbook& workbook, const FormattedText& text,
                   uint8_t across);

}  // namespace qox::Legacy
