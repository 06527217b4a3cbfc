// Word documents as flow documents: the door to the rooms of this folder.
#pragma once

#include "base/sys/RunInfo.h"
#include "io/streams/Filter.h"
#include "layout/document/FlowDocument.h"
#include "layout/elements/ElementCopy.h"
#include "ooxml/office/OfficeFile.h"

namespace qox::OOXML {

// Changes the text before its tables of contents are made anew, and tells of the elements that it copies.
using ChangeText = std::function<void(Layout::FlowDocument& document, const Layout::ElementCopied& tell)>;

// Other office files are an error.
std::shared_ptr<Layout::FlowDocument> ReadWordDocument(OfficeFile file, const OfficeOptions& options, RunInfo& info,
                                                       const ChangeText& change = {});
std::shared_ptr<Layout::FlowDocument> ReadWordDocument(std::unique_ptr<Filters::Filter> file,
                                                       const OfficeOptions& options, RunInfo& info,
                                                       const ChangeText& change = {});

}  // namespace qox::OOXML
