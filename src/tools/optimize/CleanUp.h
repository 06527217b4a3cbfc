// What no reader looks at: entries that the standard doesn't know, and names for places that are gone.
#pragma once

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

void RemoveUnknownEntries(const PDFDoc& doc);  // of the catalog, of pages and of forms
void RemoveDanglingDests(const PDFDoc& doc);

}  // namespace qox::PDF
