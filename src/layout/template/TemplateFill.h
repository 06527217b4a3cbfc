// Documents whose text has tags become documents that have the data in their places.
#pragma once

#include "layout/document/FlowDocument.h"

namespace qox::Layout {

struct TemplateOptions {
  std::string left = "{{", right = "}}";  // delimiters of the tags
  bool is_strict = false;                 // missing data raise an error
};

// A document can be filled once: it has no tags afterwards. After an error it is no use any more.
void FillTemplate(FlowDocument& document, StringRef json, const TemplateOptions& options);

// The document itself, and its headers and footers. These become its own, since others may share them.
std::vector<ContentNode*> TakeTemplateFlows(FlowDocument& document);

}  // namespace qox::Layout
