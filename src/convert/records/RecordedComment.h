// The comments of recorded drawings: objects in JSON.
#pragma once

#include "base/core/StringRef.h"
#include "layout/document/FlowDocument.h"

namespace qox::PDF {

// Adds the comment to those that are known. Other texts than an object add nothing.
void ReadRecordedComment(StringRef json, std::map<int32_t, Layout::Comment>& into);

}  // namespace qox::PDF
