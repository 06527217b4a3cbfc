// Pictures in headers and footers of old Excel files: drawings in which shapes are named by their places, such as "LH".
//
//   record   at 12 flags: 0 a drawing, 1 the pictures of all drawings, 2 it goes on with the one before; then their
//            bytes
//   anchor   width and height in pixels, 32 bits each
#pragma once

#include "legacy/excel/file/WorkbookPictures.h"

namespace qox::Legacy {

enum class HeaderDrawing : uint16_t { drawing = 1, pictures = 2 };
std::vector<unsigned char> JoinHeaderDrawings(const BiffIndex& records, HeaderDrawing wanted);

// Returns the id of the relationship; empty: the sheet has none.
std::string AddHeaderPictures(opc::Part& sheet, const BiffIndex& records, WorkbookPictures& pictures);

}  // namespace qox::Legacy
