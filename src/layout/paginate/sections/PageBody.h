// What stands on a page between header and footer: sections one below the other, each in its columns, and their notes.
#pragma once

#include "layout/paginate/sections/SectionPlacement.h"

namespace qox::Layout {

BodyStart PlaceBody(PaginationRun& run, const BodyStart& start, Area room);

}  // namespace qox::Layout
