// Widgets that an FDF document describes otherwise than the document has them: their place, border, captions, actions,
// and what their fields say besides the value.
#pragma once

#include "forms/fdf/merge/AnnotChanges.h"
#include "pdf/field/Field.h"

namespace qox::PDF {

// Signed fields stay as they are.
void ChangeWidgets(const PDFDoc& doc, const FDF::FDFDoc& fdf, const KnownAnnots& known);

bool IsSigned(const Field& field);

}  // namespace qox::PDF
