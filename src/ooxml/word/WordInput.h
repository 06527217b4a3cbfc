// Word documents as flow documents: the door to the rooms of this folder.
#pragma once

#include "base/sys/RunInfo.h"
#include "io/streams/Filter.h"
#include "layout/document/FlowDocument.h"
#include "ooxml/office/OfficeOptions.h"

namespace qox::OOXML {

std::shared_ptr<Layout::FlowDocument> ReadWordDocument(std::unique_ptr<Filters::Filter> file,
                                                       const OfficeOptions& options, RunInfo& info);

}  // namespace qox::OOXML
