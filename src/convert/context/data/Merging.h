// Puts what a file holds into a document: see DocumentFiles.h.
#pragma once

#include <string>

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

void MergeFile(PDFDoc& doc, const std::string& path);  // files of other kinds are passed over

}  // namespace qox::PDF
