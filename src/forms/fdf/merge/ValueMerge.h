// The values of an FDF document, for the fields of the same names.
#pragma once

#include "forms/fdf/doc/FDFDoc.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// Fields without a value there get empty, and what says the same already is left alone. Scripts calculate once, at the
// end.
void MergeFields(const PDFDoc& doc, const FDF::FDFDoc& fdf);

}  // namespace qox::PDF
