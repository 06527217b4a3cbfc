// Pictures as pages of one size, one after the other. PicturePages.h gives each a page of its own size.
#pragma once

#include "convert/files/PictureFiles.h"
#include "convert/flow/DocumentConversion.h"

namespace qox::PDF {

// The options, which may be null, with lengths in points:
// - "DefaultPageSize", an array of width and height (612 and 792), and "PageSizes", an array of such ones: for the
//   picture with the same number
// - "DPI", without either of these: the page is as large as the picture with so many pixels an inch
// - "StretchToPage": the picture fills the page (true where a page size is given)
// - "RemovePadding": the page is no larger than the picture on it
//
// Pictures that can't be read have no pages, but a warning. It is an error when there is no other one.
using ListPicturesLater = std::function<std::vector<PictureSource>()>;
RefPtr<DocumentConversion> CreatePictureConversion(const PDFDoc& target, ListPicturesLater list, SDF::Obj* options);

}  // namespace qox::PDF
