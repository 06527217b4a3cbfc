// Barcodes on pages, read by a program (programs/barcodes).
//
// The result is a text in JSON:
//   {"pages": [{"barcodes": [...], "properties": {"pageNumber": 1}}, ...], "properties": ..., "runInfo": ...}
#pragma once

#include <string>

#include "base/values/Options.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

std::string FindBarcodes(const PDFDoc& doc, OptionsBase& options);  // see QOX_BarcodeModule.h

}  // namespace qox::PDF
