// Texts of shapes on old Excel sheets, as those of today's drawings.
#pragma once

#include "io/schema/Tree.h"
#include "legacy/drawing/ShapeOptions.h"
#include "legacy/excel/drawing/OldObjects.h"
#include "legacy/excel/file/OldWorkbook.h"

namespace qox::Legacy {

// The xdr:txBody
void PutShapeText(XML::Tree& tree, const XML::Node& shape, const OldWorkbook& workbook, const OldObjectText& text,
                  const ShapeOptions& options);

}  // namespace qox::Legacy
