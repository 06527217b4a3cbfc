// The file that a document was made from. Some word processors put it into the document, where only they find it: the
// trailer leads to it.
#pragma once

#include "sdf/doc/SDFDoc.h"

namespace qox::PDF {

inline constexpr const char* kSourceFile = "AdditionalStreams";

inline bool HasSourceFile(SDF::DocImpl& doc) { return (*doc.xref.GetEntry(0))->FindObj(kSourceFile); }
inline void RemoveSourceFile(SDF::DocImpl& doc) { (*doc.xref.GetEntry(0))->Erase(kSourceFile); }

}  // namespace qox::PDF
