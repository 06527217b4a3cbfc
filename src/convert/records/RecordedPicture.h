// The pictures of recorded drawings, whose files lie in their records.
#pragma once

#include "convert/records/DrawingRecords.h"
#include "layout/drawing/Picture.h"

namespace qox::PDF {

// Nothing when the record has no picture.
std::optional<Layout::Picture> ReadRecordedPicture(const DrawingRecord& record);

}  // namespace qox::PDF
