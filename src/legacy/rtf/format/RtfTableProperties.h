// How tables, rows and cells look. What holds for a table is said by its first row.
#pragma once

#include "legacy/rtf/format/RtfHeader.h"

namespace qox::Legacy {

void PutRtfTable(XML::Tree& tree, const XML::Node& table, const RtfHeader& header, const RtfRowFormat& format);
const XML::Node& PutRtfRow(XML::Tree& tree, const XML::Node& row, const RtfRowFormat& format);
const XML::Node& PutRtfCell(XML::Tree& tree, const XML::Node& cell, const RtfHeader& header,
                            const RtfCellFormat& format, int width);

}  // namespace qox::Legacy
