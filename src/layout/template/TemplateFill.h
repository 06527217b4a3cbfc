// Documents whose text has tags become documents that have the data in their places.
#pragma once

#include "base/sys/RunInfo.h"
#include "layout/document/FlowDocument.h"
#include "layout/elements/ElementCopy.h"

namespace qox::Layout {

struct TemplateOptions {
  std::string left = "{{", right = "}}";  // delimiters of the tags
  bool is_strict = false;                 // missing data raise an error
};

// A document can be filled once: it has no tags afterwards. After an error it is no use any more. Faults of HTML in the
// data are warnings. False: it has no tags. `tell` hears of all that is copied.
bool FillTemplate(FlowDocument& document, StringRef json, const TemplateOptions& options, RunInfo* info = nullptr,
                  const ElementCopied& tell = {});

// The document itself, and its headers and footers. These become its own, since others may share them.
std::vector<ContentNode*> TakeTemplateFlows(FlowDocument& document, const ElementCopied& tell = {});

}  // namespace qox::Layout
