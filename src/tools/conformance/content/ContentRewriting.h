// Content of a converted document that can't stay as it is: operators that nobody knows, LZW data, transparency where
// it isn't allowed, text without glyphs.
#pragma once

#include "tools/conformance/content/ContentChecks.h"

namespace qox::PDF::PDFA {

// In its place: whoever refers to the content gets the new one.
void WriteAnew(ConformanceRun& run, const ContentPlace& place, iTextChecks* texts);

void MakeOpaque(SDF::Obj& settings);  // of an /ExtGState
void MakeOpaque(GState& state);

}  // namespace qox::PDF::PDFA
