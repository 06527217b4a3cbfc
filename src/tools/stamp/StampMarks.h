// How stamps are found again. All that a stamp leaves in a document has a mark: << /KAVELLO << /Private /Watermark >>
// >>
//
//   the form that is drawn   in its /PieceInfo
//   the content of a page    in the stream that draws the form
//   the layer of the form    in its dictionary
#pragma once

#include "pdf/doc/PDFDoc.h"
#include "pdf/doc/PageSet.h"

namespace qox::PDF {

// Also puts the form on a new layer, with the name "Watermark".
void MarkStampForm(SDF::Obj& form, bool shows_on_screen, bool shows_on_print);
void MarkStampContent(SDF::Obj& stream);

// Stamps in the content of pages. Those that are annotations don't count.
bool HasStamps(const PDFDoc& doc, const PageSet& pages);
void DeleteStamps(PDFDoc& doc, const PageSet& pages);

}  // namespace qox::PDF
