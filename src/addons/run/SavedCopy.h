// An open document as a file that a program can read: it needs no password.
#pragma once

#include "addons/run/WorkFolder.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

std::string SaveCopy(const PDFDoc& doc, WorkFolder& folder);  // its path

}  // namespace qox::PDF
