// What older programs for technical drawings leave:
//
//   {"extension": "dwg", "sheet_labels": PATH, "sheets_path": PATH, "global_min": {"x": 0, "y": 0}, "global_max": ...,
//    "xref_tree": [{"name": "house", "uniqueID": 0, "parent": -1, "in_path": PATH, "out_path": PATH,
//                   "pt_min": {"x": 0, "y": 0}, "pt_max": ...}, ...]}
//
// The file of labels has them between commas. A drawing that others are drawn into comes as one file for each, which
// become layers of one page. Of buildings ("rvt") there are pictures, and a list of them, one a line:
//
//   PATH, width, height, number of the sheet, -, width and height of the sheet, x, y
//
// Sizes are in millimetres, x and y in sizes of the sheet's first picture.
#pragma once

#include "convert/drawings/CadProgram.h"
#include "convert/drawings/CadResult.h"

namespace qox::PDF {

CadResult ReadOldCadResult(const CadRun& run);

}  // namespace qox::PDF
