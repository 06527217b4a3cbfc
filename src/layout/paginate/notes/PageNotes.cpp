/*
 * Sets the notes of a whole page in the columns of the section in which the first of them stands.
 * PlacePageNotes fills column after column through EndNotes and returns what is left.
 * MeasurePageNotes repeats that at different heights to come close to the least one that holds
 * everything, and takes each trial back. Both get their columns from the first note, so a list to
 * be measured must not be empty.
 */
#include "layout/paginate/notes/PageNotes.h"

#include <algorithm>

#include "layout/paginate/notes/NoteArea.h"

namespace qox::Layout {
namespace {

// More are too narrow for notes, and stand in the way of speed: these have one then.
const Columns& GetColumns(const WaitingNote& note) {
  constexpr uint32_t kMost = 8;
  static const Columns one;
  const Columns& columns = GetSection(note).columns;
  return columns.count > kMost ? one : columns;
}

}  // namespace

const Section& GetSection(const WaitingNote& note) {
  const Element* element = note.note;
  while (element->GetKind() != Kind::section) element = element->Parent();
  return *As<Section>(element);
}

std::vector<WaitingNote> PlacePageNotes(PaginationRun& run, std::vector<WaitingNote> notes, Area room, Unit height,
                                        bool must_begin, Unit lowest_top) {
  if (notes.empty()) return notes;
  const Columns& columns = GetColumns(notes.front());
  Unit begin = 0;
  const uint32_t count = std::max(columns.count, 1u);
  for (uint32_t column = 0; column < count && !notes.empty(); ++column) {
    const auto [width, gap] = columns.Get(column, room.width);
    // From right to left, columns of 450 with a gap of 100 in a room of 1000 stand at 550 and then
    // at 0.
    const Vec place{room.x + (columns.right_to_left ? room.width - begin - width : begin), room.y};
    run.note_width = width;
    run.notes = std::move(notes);
    // EndNotes takes this off the height of the room, so the columns begin at the same top unless
    // lowest_top is higher up.
    run.state.note_height = height;
    run.drawing.MoveBy(place);
    notes =
        EndNotes(run, {.origin = place, .width = width, .height = room.height},
                 {.lowest_top = lowest_top, .must_begin = must_begin && column == 0, .of_page = column + 1 == count});
    run.drawing.MoveBy(Vec{} - place);
    begin += width + gap;
  }
  return notes;
}

Unit MeasurePageNotes(PaginationRun& run, const std::vector<WaitingNote>& notes, Area room, Unit most) {
  constexpr Unit kPrecision = 200, kUsualLoss = 1400;  // as separators and lines can't be divided
  const Columns& columns = GetColumns(notes.front());
  const Unit width = columns.Get(0, room.width).width;
  const auto count = static_cast<Unit>(std::max(columns.count, 1u));
  Unit height = MeasureNotes(run, notes, width, count == 1 ? most : kEndless);
  if (count == 1) return height;
  const PageState before = run.Save();
  // The search runs between a height that is too low and one taken as enough. If notes of 6000 go
  // into two columns and `most` is no limit, these are 2999 and 6000, and 4399 is tried first.
  // After that it is the middle, until they are 200 or less apart.
  Unit too_low = height / count - 1;
  Unit next = too_low + kUsualLoss;
  for (height = std::min(height, most); height - too_low > kPrecision; next = too_low + (height - too_low) / 2) {
    // Stays below `height`, so that each turn narrows the range.
    next = std::min(next, height - 1);
    (PlacePageNotes(run, notes, room, next, false).empty() ? height : too_low) = next;
    run.TakeBack(before);
  }
  return height;
}

}  // namespace qox::Layout
