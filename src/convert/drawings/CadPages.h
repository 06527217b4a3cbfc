// Technical drawings (DWG, DXF, DGN, DWF, RVT) as pages: a program of others draws them.
//
// It gets a file in JSON, with the options of the caller, and leaves a PDF file and what this is, in JSON, too:
//
//   {"User-options": {...}, "Input-options": {"Input-file", "Output-file", "Output-json", "Temp-path", "Paths", ...}}
//   {"extension": "dwg", "version": "2.1", "intermediate_stream": PATH, "pages_data": [{"label": "Plan"}, ...],
//    "model_page": 0, "xref-tree-v2": [{"name": "house", "uniqueID": 0, "layers": ["Walls"]}, ...]}
//
// Older programs answer in the way that OldCadResult.h tells.
#pragma once

#include "base/text/UString.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

bool HasCadProgram();
// Appends the pages, with their labels and the layers of the drawing. The options may be null; "Background-color" is a
// number, 0xRRGGBB, and "Page-width" and "Page-height" are the size of the paper. The program knows others.
void AppendCadPages(PDFDoc& doc, const UString& path, const SDF::Obj* options);

}  // namespace qox::PDF
