// Text files as pages.
#pragma once

#include "convert/flow/DocumentConversion.h"
#include "io/streams/Filter.h"

namespace qox::PDF {

// The options, which may be null, are those of layout/input/text/TextInput.h.
RefPtr<DocumentConversion> CreateTextConversion(const PDFDoc& target, std::unique_ptr<Filters::Filter> file,
                                                StringRef extension, SDF::Obj* options);

}  // namespace qox::PDF
