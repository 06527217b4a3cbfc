// E-mail messages as pages. Their files are embedded in the document.
#pragma once

#include "convert/flow/DocumentConversion.h"
#include "io/streams/Filter.h"

namespace qox::PDF {

bool IsMailExtension(StringRef extension);  // in small letters, with its "."
bool IsOutlookMessage(Filters::Filter& file);

// The options, which may be null, are those of ooxml/office/OfficeOptions.h. The message is read at once: what is none
// raises an error.
RefPtr<DocumentConversion> CreateMailConversion(const PDFDoc& target, std::unique_ptr<Filters::Filter> file,
                                                SDF::Obj* options);

}  // namespace qox::PDF
