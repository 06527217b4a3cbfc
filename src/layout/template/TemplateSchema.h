// What data a template asks for.
#pragma once

#include "layout/template/TemplateFill.h"

namespace qox::Layout {

// As JSON: for each key its type and its place in the order of reading, and for arrays and objects the keys in them.
// The document can't be filled afterwards.
std::string DescribeTemplate(FlowDocument& document, const TemplateOptions& options);

}  // namespace qox::Layout
