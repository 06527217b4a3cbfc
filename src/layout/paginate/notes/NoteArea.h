// Footnotes at the bottom of a column. A line takes its notes along: it only stays where they have some room, too. What
// doesn't fit of a long note goes on below the next column.
#pragma once

#include <span>

#include "layout/elements/insets/Note.h"
#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/core/PlacementContext.h"

namespace qox::Layout {

constexpr Unit kLeastText = 2880;  // that notes from the page before leave to a section that begins there

// Keeps room free for what comes from the column before. That may be all there is, unless it `leaves_text` some.
void BeginNotes(PaginationRun& run, const std::vector<WaitingNote>& waiting, const PlacementContext& column,
                bool leaves_text);

// For the notes of a line that ends so far above the end of its room. Those that go on leave some to the next lines,
// which have to stand with it. False when they have to go elsewhere, together with the line; not when it `must_stay`.
bool AddNotes(PaginationRun& run, std::span<const Note* const> notes, Unit room, Unit next_lines, bool must_stay);

struct NoteEnd {
  Unit lowest_top = kEndless;
  bool must_begin = true;  // a note, though it be higher than the whole room
  bool of_page = true;     // below notes that go on on another one stands the notice of the document
};
// Draws them, seen from the upper left corner of the column, at whose end they stand. Returns what goes on in the next
// one.
std::vector<WaitingNote> EndNotes(PaginationRun& run, const PlacementContext& column, const NoteEnd& end = {});

// How high these are with their separator, up to this height.
Unit MeasureNotes(PaginationRun& run, const std::vector<WaitingNote>& notes, Unit width, Unit most);

}  // namespace qox::Layout
