// Pages of any file that some program of this machine can print: one of others prints it to them.
//
// The options are the numbers "page-width", "page-height", "horizontal-page-margin" and "vertical-page-margin" in
// points, and "page-orientation": "portrait" or "landscape".
#pragma once

#include "base/text/UString.h"
#include "base/values/Options.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// Appends the pages. An empty document also gets their title.
void AppendPrintedPages(PDFDoc doc, const UString& path, OptionsBase& options);

}  // namespace qox::PDF
