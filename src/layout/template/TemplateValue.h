// What a value looks like in a document: text, lines of text, a picture, a QR code, HTML or Markdown.
#pragma once

#include "base/sys/RunInfo.h"
#include "layout/document/FlowDocument.h"
#include "layout/template/TemplateData.h"

namespace qox::Layout {

// Puts the value into the run, or before it. False: the run is no use any more.
bool ShowTemplateValue(TextRun& run, const TemplateTag& tag, const JSONValue& value, FlowDocument& document,
                       RunInfo* info);

}  // namespace qox::Layout
