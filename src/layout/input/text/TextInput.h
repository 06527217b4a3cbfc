// Plain text as a flow document: a paragraph for each line.
#pragma once

#include "base/values/Options.h"
#include "layout/document/FlowDocument.h"

namespace qox::Layout {

// The text, which may be in any of the Unicode encodings or in Windows-1252, as valid UTF-8. Raises an error for an
// empty text, and for one that can't be read.
std::string DecodeText(StringRef text);

// Reads the text as DecodeText does. Source code gets a font of fixed width, and tabs
// of four spaces. Raises an error for wrong options, too.
//
// Options: "PageWidth", "PageHeight", "MarginLeft", "MarginTop", "MarginRight" and "MarginBottom" in inches,
// "LineHeightMultiplier", "FontSize" in points, "FontFace", "UseSourceCodeFormatting".
std::shared_ptr<const FlowDocument> ReadPlainText(StringRef text, OptionsBase& options, bool is_source_code);

}  // namespace qox::Layout
