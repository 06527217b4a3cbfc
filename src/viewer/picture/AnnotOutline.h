// Annotations that are plain paths, as text: see PathTextWriter.h. Whoever shows them can zoom them without the
// library.
#pragma once

#include <string>

#include "pdf/annot/Annot.h"
#include "viewer/layout/CanvasLayout.h"

namespace qox::View {

// Places are seen from the upper left corner of the annotation, as the page is shown. Empty when it has more than
// paths, or looks that the text has no words for. The caller has the document's lock.
std::string DrawOutline(const PDF::Annot& annot, const PlacedPage& page);

}  // namespace qox::View
