// Footnotes at the bottom of a column. A line takes its notes along: it only stays where they have some room, too. What
// doesn't fit of a long note goes on below the next column.
#pragma once

#include <span>

#include "layout/elements/insets/Note.h"
#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/core/PlacementContext.h"

namespace qox::Layout {

// Keeps room free for what comes from the column before. That may be all there is, unless it `leaves_text` some.
void BeginNotes(PaginationRun& run, const std::vector<WaitingNote>& waiting, const PlacementContext& column,
                bool leaves_text);

// For the notes of a line that ends so far above the end of its room. Those that go on leave some to the next lines,
// which have to stand with it. False when they have to go elsewhere, together with the line; not when it `must_stay`.
bool AddNotes(PaginationRun& run, std::span<const Note* const> notes, Unit room, Unit next_lines, bool must_stay);

// Draws them, seen from the upper left corner of the column, and returns what goes on in the next one. They stand at
// its end, but no lower than this. One that is higher than the whole room must begin there nevertheless. Below those
// that go on on another page stands the notice of the document.
std::vector<WaitingNote> EndNotes(PaginationRun& run, const PlacementContext& column, Unit lowest_top = kEndless,
                                  bool must_begin = true, bool ends_page = true);

// How high these are with their separator, up to this height.
Unit MeasureNotes(PaginationRun& run, const std::vector<WaitingNote>& notes, Unit width, Unit most);

}  // namespace qox::Layout
