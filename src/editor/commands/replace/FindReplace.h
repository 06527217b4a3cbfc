// Replaces a text on pages of a document, in one step: after an error, nothing has changed.
#pragma once

#include "base/text/UString.h"
#include "base/values/JSON.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF::Editor::FindReplace {

// "Pages", "MatchMode", "MatchCase", "WholeWords", "ReflowMode" and "Alignment", as in QOX_FindReplace.h
void FindReplaceText(const PDFDoc& doc, const UString& from, const UString& to, OptionsBase& options);

}  // namespace qox::PDF::Editor::FindReplace
