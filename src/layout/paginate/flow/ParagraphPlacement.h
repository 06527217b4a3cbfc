// Paragraphs on pages: as many of their lines as fit, with what surrounds them.
#pragma once

#include "layout/elements/Paragraph.h"
#include "layout/paginate/core/PlacementContext.h"

namespace qox::Layout {

ResultBox PlaceParagraph(PaginationRun& run, const Paragraph& paragraph, const RestPtr& rest,
                         const PlacementContext& context);
ContentWidths MeasureParagraph(PaginationRun& run, const Paragraph& paragraph);

}  // namespace qox::Layout
