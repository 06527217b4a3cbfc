// The pictures of recorded drawings, whose files lie in their records.
#pragma once

#include "convert/records/DrawingRecords.h"
#include "layout/drawing/Picture.h"

namespace qox::PDF {

// Nothing: it is empty.
std::optional<Layout::Picture> ReadRecordedPicture(const DrawingRecord& record);

}  // namespace qox::PDF
