// Cells of tables whose lines run upwards or downwards.
#pragma once

#include "layout/elements/tables/Table.h"
#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// Where the content of w:tc goes: into a turned box, or into the cell itself. The cell has its padding by then.
// `width` is that of its columns, `height` that of its row, 0 when nobody has stated it.
Layout::ContentNode& AddRoomForText(const XML::Node& node, Layout::Unit width, Layout::Unit height,
                                    Layout::TableCell& cell);

}  // namespace qox::OOXML
