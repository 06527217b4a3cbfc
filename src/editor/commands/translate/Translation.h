// Gives the text of pages to translators, and puts what they have written into its place.
#pragma once

#include <functional>

#include "base/values/JSON.h"
#include "editor/commands/Command.h"
#include "editor/translate/TranslationWriter.h"
#include "editor/translate/Translator.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF::Editor {

// Of pages with text, from 1, with the edits that are still to be committed
struct ExportRequest {
  std::vector<uint32_t> pages;
  ExportSettings settings;
  ExportTemplate markups = ExportTemplate::ForXliff(false);
  bool has_begin = true, has_end = true;  // of the document, around its stories
};
std::string GetSourceLanguage(const PDFDoc& doc);  // that the document has kept; empty: none
std::string ExportTranslation(ExportRequest request);

// Into the session, which is still to be committed. Translations of other pages are passed over.
TranslationCounts ImportTranslation(EditSession& session, StringRef file, const std::vector<uint32_t>& pages,
                                    const TranslationSettings& settings);

// As in QOX_TransPDF.h. After an error, nothing has changed.
namespace TransPDF {
using WriteText = std::function<void(const std::string& text)>;  // an error when it can't
void Extract(const PDFDoc& doc, OptionsBase& options, const char* task, const WriteText& write);
void Apply(const PDFDoc& doc, StringRef file, OptionsBase& options, const char* task);
}  // namespace TransPDF

CommandTable GetTranslateCommands();

}  // namespace qox::PDF::Editor
