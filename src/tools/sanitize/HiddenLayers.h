// Layers that don't show when a document is opened, with all that lies on them.
#pragma once

#include "pdf/doc/PDFDoc.h"
#include "tools/content/Originals.h"

namespace qox::PDF {

bool HasHiddenLayers(const PDFDoc& doc);
void RemoveHiddenLayers(const PDFDoc& doc, Originals& originals);

}  // namespace qox::PDF
