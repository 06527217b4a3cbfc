// HTML and Markdown become part of a document, in the look of the text around them.
#pragma once

#include "base/sys/RunInfo.h"
#include "layout/document/FlowDocument.h"

namespace qox::Layout {

enum class MarkupKind { html, markdown };

struct MarkupOptions {
  std::shared_ptr<Style> paragraph = nullptr;      // of new ones; null: that of the run
  std::shared_ptr<Style> web_paragraph = nullptr;  // of "p" in HTML; null: the same
  bool ignores_headings = false;                   // of the document: they only get larger than the text
  RunInfo* info = nullptr;                         // gets a warning for each fault of the HTML; may be null
};

// The text comes before the run, which stays as it is: see MarkupWriter. What can't be read raises a TemplateException;
// what came before it has been inserted then.
void InsertMarkup(TextRun& place, StringRef text, MarkupKind kind, FlowDocument& document,
                  const MarkupOptions& options = {});

}  // namespace qox::Layout
