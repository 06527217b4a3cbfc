// What a form does beside its fields: scripts and actions of the document, actions and viewports of its pages.
#pragma once

#include "forms/fdf/doc/FDFDoc.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// For a document that had no form so far. What it has of all this stays.
void RestoreFormActions(const PDFDoc& doc, const FDF::FDFDoc& fdf);

}  // namespace qox::PDF
