// XPS and OpenXPS files as pages of a document: texts stay texts, and links and bookmarks lead where they did.
#pragma once

#include "convert/flow/DocumentConversion.h"

namespace qox::XPS {

// The title and the like of the file replace those of the document. With the option "IncludeBookmarks" false, nothing
// is added to its outline.
RefPtr<PDF::DocumentConversion> CreateXpsConversion(const PDF::PDFDoc& target, std::unique_ptr<Filters::Filter> file,
                                                    SDF::Obj* options);

}  // namespace qox::XPS
