// Form fields where a program saw their lines and boxes on the pages:
//
//   {"properties": {"coordinateSystem": "originTop"}, "pages": [
//     {"properties": {"pageNumber": 1}, "formElements": [
//       {"type": "formTextField", "rect": [x1, y1, x2, y2], "words": [{"content": "Smith"}],
//        "fieldKey": {"words": [{"content": "Name"}]}}]}]}
//
// Places are on the page as it is seen, from its upper left corner, or its lower one when "coordinateSystem" is
// another. Check boxes and radio buttons have a "label" in place of a "fieldKey".
#pragma once

#include "base/core/StringRef.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// What isn't as above is passed over. Where a new field would lie on another one, either the old one goes or the new
// one isn't made.
void AddDetectedFields(PDFDoc& doc, StringRef json, bool replaces);

}  // namespace qox::PDF
