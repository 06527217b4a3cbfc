// Notes below all that stands on a page, whatever columns and sections that has. They have columns like the section of
// the first of them.
#pragma once

#include "layout/elements/Section.h"
#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

const Section& GetSection(const WaitingNote& note);

// Draws them in so much room at the end of this one, and returns what goes on on the next page. One for which even a
// page is too small must begin nevertheless.
std::vector<WaitingNote> PlacePageNotes(PaginationRun& run, std::vector<WaitingNote> notes, Area room, Unit height,
                                        bool must_begin, Unit lowest_top = kEndless);

// The least height in which all of them have room, up to this one
Unit MeasurePageNotes(PaginationRun& run, const std::vector<WaitingNote>& notes, Area room, Unit most);

}  // namespace qox::Layout
