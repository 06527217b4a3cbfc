// The values of an FDF document, for the fields of the same names.
#pragma once

#include <unordered_set>

#include "forms/fdf/doc/FDFDoc.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// Fields without a value there get empty, and what says the same already is left alone. Scripts calculate once, at the
// end. The widgets in `drawn` have got their appearances from these data already.
void MergeFields(const PDFDoc& doc, const FDF::FDFDoc& fdf, const std::unordered_set<const SDF::Obj*>& drawn);

}  // namespace qox::PDF
