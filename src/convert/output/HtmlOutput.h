// Any file that can be pages as web pages. Where the option "REFLOW" asks for text that flows, programs of others make
// them: with true or "REFLOW_PARAGRAPHS" see addons/bridges/ReflowedHtml.h, with "REFLOW_FULL" StructuredOutput.h.
#pragma once

#include "base/text/UString.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

void ConvertToHtml(const PDFDoc& doc, const UString& to, const SDF::Obj* options);
void ConvertToHtml(const UString& from, const UString& to, const SDF::Obj* options);

}  // namespace qox::PDF
