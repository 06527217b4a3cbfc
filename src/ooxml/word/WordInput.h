// Word documents as flow documents: the door to the rooms of this folder.
#pragma once

#include "base/sys/RunInfo.h"
#include "io/streams/Filter.h"
#include "layout/document/FlowDocument.h"
#include "ooxml/office/OfficeFile.h"

namespace qox::OOXML {

// Other office files are an error.
std::shared_ptr<Layout::FlowDocument> ReadWordDocument(OfficeFile file, const OfficeOptions& options, RunInfo& info);
std::shared_ptr<Layout::FlowDocument> ReadWordDocument(std::unique_ptr<Filters::Filter> file,
                                                       const OfficeOptions& options, RunInfo& info);

}  // namespace qox::OOXML
