// What a document says about itself: in its XMP metadata and, as older programs read it, in its /Info dictionary. Both
// must tell the same, and the metadata tell which level of PDF/A or PDF/UA the document claims to have.
#pragma once

#include "tools/conformance/run/ConformanceRun.h"

namespace qox::PDF::PDFA {

// A conversion changes only what is wrong, on either side.
void CheckMetadata(ConformanceRun& run);
// Of an image or a mark in content: their metadata go when they are wrong.
void CheckMetadataOf(ConformanceRun& run, SDF::Obj& owner);
// The same for PDF/UA. The result is the language of the title, when it names one.
std::string CheckAccessibleMetadata(ConformanceRun& run);

// The level that the metadata claim; 0 for none. Metadata that can't be read are an error, which says why.
int32_t GetDeclaredLevel(const PDFDoc& doc);

}  // namespace qox::PDF::PDFA
