// What a value looks like in a document: text, lines of text, a picture or Markdown.
#pragma once

#include "layout/document/FlowDocument.h"
#include "layout/template/TemplateData.h"

namespace qox::Layout {

// Puts the value into the run, or before it. False: the run is no use any more.
bool ShowTemplateValue(TextRun& run, const TemplateTag& tag, const WorkerVar& value, FlowDocument& document);

// Its first paragraph goes on where the run stands, and the text behind the run follows the last one.
void InsertMarkdown(TextRun& run, StringRef text, FlowDocument& document);

}  // namespace qox::Layout
