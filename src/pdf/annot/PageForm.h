// A page as a form, for other pages to show: upright, with the lower left corner of its crop box at the origin, and
// with its annotations as they look.
#pragma once

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

SDF::Obj& CreatePageForm(Page page);
SDF::Obj& CreatePageForm(Page page, PDFDoc& target);  // of a copy of the page in another document

}  // namespace qox::PDF
