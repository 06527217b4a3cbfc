// Makes the annotations of a document those of an FDF document.
#pragma once

#include "forms/fdf/doc/FDFDoc.h"
#include "forms/fdf/merge/AppearanceReferences.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// As a merge; besides, annotations that are there already change, and those that the FDF document lacks go. It speaks
// of links only when it has one, of widgets as well, and of comments when it has one, or an empty list. Signed fields
// stay.
void UpdateFromFDF(PDFDoc& doc, const FDF::FDFDoc& fdf, AppearanceSources& appearances);
inline void UpdateFromFDF(PDFDoc& doc, const FDF::FDFDoc& fdf) {
  AppearanceSources none;
  UpdateFromFDF(doc, fdf, none);
}

}  // namespace qox::PDF
