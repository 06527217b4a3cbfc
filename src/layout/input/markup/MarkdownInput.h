// Markdown as a flow document, in a look of its own.
#pragma once

#include "layout/document/FlowDocument.h"

namespace qox::Layout {

struct MarkdownOptions {
  std::string font = {};     // of all text but code; empty: those of the look
  std::string folder = {};   // where the names of pictures count from
  bool may_download = true;  // pictures
};

std::shared_ptr<FlowDocument> ReadMarkdown(StringRef text, const MarkdownOptions& options);

}  // namespace qox::Layout
