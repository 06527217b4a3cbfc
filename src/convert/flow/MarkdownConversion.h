// Markdown files as pages.
#pragma once

#include "convert/flow/DocumentConversion.h"
#include "io/streams/Filter.h"

namespace qox::PDF {

// Options, which may be null: "FontFace", and "EnableExternalMediaDownloads", true unless told otherwise.
RefPtr<DocumentConversion> CreateMarkdownConversion(const PDFDoc& target, std::unique_ptr<Filters::Filter> file,
                                                    SDF::Obj* options);

}  // namespace qox::PDF
