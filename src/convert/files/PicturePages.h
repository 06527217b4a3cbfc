// Pictures as pages of their own size.
#pragma once

#include "base/values/Point.h"
#include "io/streams/Filter.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/flow/FlowStructure.h"

namespace qox::PDF {

// A picture in points, upright. Its images lie beside each other when they are parts of a large one.
Point GetPictureSize(const std::vector<SDF::Obj*>& images);
// A page of this size behind the others, with the picture in its middle. Without a structure it gets no tag.
void AppendPicturePage(PDFDoc& doc, const std::vector<SDF::Obj*>& images, Point page_size, Point picture_size,
                       FlowStructure* structure = nullptr);

// One page, or one for each of a TIFF file. Photos stand upright.
void AppendPicturePages(PDFDoc& doc, const UString& path);
// Raises an error when the file is of another format.
void AppendTIFFPages(PDFDoc& doc, std::unique_ptr<Filters::Filter> file);

}  // namespace qox::PDF
