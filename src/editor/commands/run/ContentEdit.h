// Edits a document by commands, over several calls:
//
//   ContentEdit::Begin(doc);
//   UString answer = ContentEdit::RunXML(commands);  // see RunCommands.h
//   ContentEdit::End();                              // only now the document has what was changed
//
// Edits that were not ended when the next document begins are dropped.
#pragma once

#include "base/text/UString.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF::Editor::ContentEdit {

void Begin(const PDFDoc& doc);
UString RunXML(const UString& commands);
void End();

}  // namespace qox::PDF::Editor::ContentEdit
