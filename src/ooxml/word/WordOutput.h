// Word documents whose text has tags, filled with data and written as Word documents.
#pragma once

#include "io/streams/Filter.h"
#include "layout/template/TemplateFill.h"
#include "ooxml/office/OfficeOptions.h"

namespace qox::OOXML {

// All that has no tag in it stays as it was. The result can be read. Other office files are an error, as is what
// doesn't fit the tags.
std::unique_ptr<Filters::Filter> FillWordDocument(std::unique_ptr<Filters::Filter> file, const OfficeOptions& options,
                                                  StringRef json, const Layout::TemplateOptions& tags, RunInfo& info);

}  // namespace qox::OOXML
