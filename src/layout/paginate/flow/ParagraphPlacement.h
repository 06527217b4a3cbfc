// Paragraphs on pages: as many of their lines as fit, with what surrounds them.
#pragma once

#include "layout/elements/Paragraph.h"
#include "layout/paginate/core/PlacementContext.h"

namespace qox::Layout {

ResultBox PlaceParagraph(PaginationRun& run, const Paragraph& paragraph, const RestPtr& rest,
                         const PlacementContext& context);
ContentWidths MeasureParagraph(PaginationRun& run, const Paragraph& paragraph);

// Neighbours with the same background and border stand in one frame. Either may be null.
bool ShareFrame(PaginationRun& run, const Element* one, const Element* other);

}  // namespace qox::Layout
