// Gives the text of pages to translators, and puts what they have written into its place.
#pragma once

#include "base/values/JSON.h"
#include "editor/commands/Command.h"
#include "editor/reflow/Reflow.h"
#include "editor/session/EditSession.h"
#include "editor/translate/Xliff.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF::Editor {

// Of pages with text, from 1, with the edits that are still to be committed. The document stays as it is.
std::string ExportTranslation(const PDFDoc& doc, const std::vector<uint32_t>& pages, XliffSettings settings);

struct ImportResult {
  size_t placed = 0, lost = 0;  // of the file's translations. Lost: no page has their source
  size_t missing_letters = 0;   // those that stay untranslated, as no font has their letters
  size_t overset = 0;           // pages on which text doesn't fit
};
// Into the session, which is still to be committed. Those of other pages are passed over.
ImportResult ImportTranslation(EditSession& session, StringRef file, const Fitting& fitting,
                               const std::vector<uint32_t>& pages);

// As in QOX_TransPDF.h. After an error, nothing has changed.
namespace TransPDF {
std::string Extract(const PDFDoc& doc, OptionsBase& options, const char* task);
void Apply(const PDFDoc& doc, StringRef file, OptionsBase& options, const char* task);
}  // namespace TransPDF

CommandTable GetTranslateCommands();

}  // namespace qox::PDF::Editor
