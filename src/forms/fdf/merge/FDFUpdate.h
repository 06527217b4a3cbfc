// Makes the annotations of a document those of an FDF document.
#pragma once

#include "forms/fdf/doc/FDFDoc.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// As a merge; besides, annotations that are there already change, and those that the FDF document lacks go. It speaks
// of links only when it has one, and of comments when it has one, or an empty list. Fields and their places stay.
void UpdateFromFDF(PDFDoc& doc, const FDF::FDFDoc& fdf);

}  // namespace qox::PDF
