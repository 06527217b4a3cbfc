// Markdown as a flow document, in a look of its own.
#pragma once

#include "base/sys/RunInfo.h"
#include "layout/document/FlowDocument.h"

namespace qox::Layout {

struct MarkdownOptions {
  std::string font = {};     // of all text but code; empty: those of the look
  std::string folder = {};   // where the names of pictures count from
  bool may_download = true;  // pictures
  RunInfo* info = nullptr;   // gets a warning for each picture that is missing; may be null
};

std::shared_ptr<FlowDocument> ReadMarkdown(StringRef text, const MarkdownOptions& options);

}  // namespace qox::Layout
