// Draws a layout into content that is written already, such as the appearance of a note.
#pragma once

#include "layout/document/FlowDocument.h"
#include "pdf/content/ElementWriter.h"

namespace qox::PDF {

// The first page, with its lower left corner at the origin. Text that begins it begins right at the top. Fonts go into
// the document, each once for all that is drawn there in this way.
void DrawFlowToContent(const Layout::FlowDocument& flow, SDF::Document& doc, ElementWriter& writer);

}  // namespace qox::PDF
