// Conversions that go through the layout: each makes a flow document of its input, whose pages are then added here.
#pragma once

#include "base/sys/RunInfo.h"
#include "layout/document/FlowDocument.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// Appends the pages. After a failure, or when the caller wants no more, the document has those that it had before.
void AppendPages(PDFDoc& doc, const Layout::FlowDocument& source, RunInfo& info);

}  // namespace qox::PDF
