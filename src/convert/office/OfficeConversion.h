// Office files as pages.
#pragma once

#include "convert/flow/DocumentConversion.h"
#include "io/streams/Filter.h"

namespace qox::PDF {

bool IsOfficeExtension(StringRef extension);  // in small letters, with its "."

// The options, which may be null, are those of ooxml/office/OfficeOptions.h. Raises an error for wrong ones and for
// files that have no conversion; the file itself is read with its first page.
RefPtr<DocumentConversion> CreateOfficeConversion(const PDFDoc& target, std::unique_ptr<Filters::Filter> file,
                                                  SDF::Obj* options);

}  // namespace qox::PDF
