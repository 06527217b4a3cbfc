/*
 * Holds room free for notes while the text of a column is set, and draws them at its end.
 * BeginNotes clears the state and reserves room for notes carried over, AddNotes does so for the
 * notes of a line, and EndNotes draws what was gathered and returns the rest for the next column.
 * In between, run.notes holds the notes and run.state.note_height their height with the separator.
 * Heights are found by placing notes on trial between Save and TakeBack, so a trial must not
 * return without the latter.
 */
#include "layout/paginate/notes/NoteArea.h"

#include <algorithm>
#include <iterator>
#include <optional>

#include "layout/paginate/flow/ChildrenPlacement.h"

namespace qox::Layout {
namespace {

constexpr Unit kGap = 240, kLine = 20;         // above the notes, and between them and the text
constexpr Unit kLeastNote = 480;               // of a note that must stand on the page of its number
constexpr Unit kSeparatorWidth = 2 * 72 * 40;  // of the line above

ResultBox Place(PaginationRun& run, const WaitingNote& note, const PlacementContext& room) {
  // Put back below, so that the line numbers of the text are out of reach only while the note is
  // placed.
  const LineNumbers* line_numbers = std::exchange(run.line_numbers, nullptr);
  run.drawing.BeginTag({"Note", note.note->GetSerial()});
  const ResultBox result = PlaceChildren(run, *note.note, note.rest, room);
  run.drawing.EndTag();
  run.line_numbers = line_numbers;
  return result;
}

// Text that belongs to no note. Returns its height.
Unit PlaceRepeated(PaginationRun& run, const Group& text) {
  const uint32_t paragraphs = run.state.content;
  // AddNotes returns at once while this is set, so notes in such text reserve no room. The count
  // in run.state.content is put back as well, which keeps this text out of it.
  const bool is_only_seen = std::exchange(run.is_only_seen, true);
  run.drawing.BeginTag({});
  const ResultBox placed = PlaceChildren(run, text, nullptr, {.width = run.note_width, .height = kEndless});
  run.drawing.EndTag();
  run.is_only_seen = is_only_seen;
  run.state.content = paragraphs;
  return placed.height + placed.below;
}

// What stands above the notes. Returns its height.
Unit PlaceSeparator(PaginationRun& run) {
  const Group* own = (run.has_old_notes ? run.document.later_note_separator : run.document.note_separator).get();
  if (own) return PlaceRepeated(run, *own);
  run.drawing.BeginTag({});
  run.drawing.FillRect({0, kGap / 2, std::min(kSeparatorWidth, run.note_width), kLine}, 0xFF000000);
  run.drawing.EndTag();
  return kGap;
}

Unit MeasureSeparator(PaginationRun& run) {
  const PageState before = run.Save();
  const Unit height = PlaceSeparator(run);
  run.TakeBack(before);
  return height;
}

void Add(PaginationRun& run, const WaitingNote& note, Unit height) {
  if (run.notes.empty()) run.state.note_height = MeasureSeparator(run);
  run.notes.push_back(note);
  run.state.note_height += height;
}

// How high the whole note is below those that are there, with the notes that it has itself. Of a higher one than `most`
// only that much is placed: a long note is measured again for each column. Nothing: not even its first line has room.
std::optional<Unit> Measure(PaginationRun& run, const WaitingNote& note, Unit most, bool must_begin) {
  const PageState before = run.Save();
  run.state.expected_note_height = 0;
  // Added before it is placed, so that notes inside it find the separator already counted and
  // `others` holds all that isn't theirs.
  Add(run, note, 0);
  const Unit others = run.state.note_height;
  // With 240 in `others` and a `most` of 1000, the room is 1240. A note of 600 whose own notes
  // take 300 then comes to 900.
  const ResultBox result = Place(run, note, {.width = run.note_width, .height = others + most, .is_empty = must_begin});
  const Unit own_notes = run.state.note_height - others;
  run.TakeBack(before);
  if (result.outcome == Outcome::waits) return {};
  // A note cut off for lack of room takes all of `most`; one that stops at a break counts with its
  // real height.
  const bool is_higher = result.outcome != Outcome::done && result.ends == Break::none;
  return is_higher ? most : std::min(result.height + result.below + own_notes, most);
}

void AddAll(PaginationRun& run, const std::vector<WaitingNote>& notes, Unit room) {
  for (const WaitingNote& note : notes) {
    // A note that can't begin is added all the same, with a height of 0, so that it isn't lost but
    // can go on to the next column.
    const Unit height = Measure(run, note, std::max(room, 0), run.notes.empty()).value_or(0);
    Add(run, note, height);
    room -= height;
  }
}

// Returns those that go on elsewhere.
std::vector<WaitingNote> PlaceNotes(PaginationRun& run, std::vector<WaitingNote> notes, const PlacementContext& column,
                                    Unit top, bool must_begin) {
  std::vector<WaitingNote> waiting;
  run.drawing.MoveBy({0, top});
  const Unit first = top + PlaceSeparator(run);
  run.drawing.MoveBy({0, -top});
  PlacementContext room{.width = column.width, .above = 0};
  Unit y = first;
  for (size_t i = 0; i < notes.size(); ++i) {  // they may have notes themselves, which come last
    // A copy, since the notes gathered below are appended to the same vector, which may move its
    // elements.
    const WaitingNote note = notes[i];
    room.origin = column.origin + Vec{0, y};
    room.height = column.height - y;
    room.is_empty = must_begin && y == first;
    run.drawing.MoveBy({0, y});
    const PageState before = run.Save();
    // Once a note has to go on elsewhere, all behind it wait, which keeps them in order.
    const ResultBox placed = waiting.empty() ? Place(run, note, room) : ResultBox{Outcome::waits};
    if (placed.outcome == Outcome::waits) run.TakeBack(before);
    std::ranges::move(std::exchange(run.notes, {}), std::back_inserter(notes));
    // The notes just gathered are drawn by this same loop, so no room may stay reserved for them.
    run.state.note_height = 0;
    run.drawing.MoveBy({0, -y});
    y += placed.height + placed.below;
    if (placed.outcome != Outcome::done)
      waiting.push_back({note.note, placed.outcome == Outcome::waits ? note.rest : placed.rest});
  }
  return waiting;
}

// Nothing, and nothing changed, when the notice leaves them no room
std::optional<std::vector<WaitingNote>> PlaceAboveNotice(PaginationRun& run, const std::vector<WaitingNote>& notes,
                                                         const PlacementContext& column, Unit top,
                                                         const Group& notice) {
  const PageState before = run.Save();
  PlacementContext room = column;
  room.height -= PlaceRepeated(run, notice);
  run.TakeBack(before);
  std::vector<WaitingNote> waiting = PlaceNotes(run, notes, room, top, false);
  // The first note waits with the same rest as before: none of them has been placed.
  if (!waiting.empty() && waiting.front().note == notes.front().note && waiting.front().rest == notes.front().rest) {
    run.TakeBack(before);
    return {};
  }
  run.drawing.MoveBy({0, room.height});
  PlaceRepeated(run, notice);
  run.drawing.MoveBy({0, -room.height});
  return waiting;
}

}  // namespace

void BeginNotes(PaginationRun& run, const std::vector<WaitingNote>& waiting, const PlacementContext& column,
                bool leaves_text) {
  run.notes.clear();
  run.state.note_height = 0;
  run.note_width = column.width;
  run.has_old_notes = !waiting.empty();
  if (waiting.empty()) return;
  // A column of 8000 leaves 2000 to the text, one of 14400 leaves 2880.
  const Unit text = leaves_text ? std::min(kLeastText, column.height / 4) : 0;
  AddAll(run, waiting, column.height - MeasureSeparator(run) - text);
}

bool AddNotes(PaginationRun& run, std::span<const Note* const> notes, Unit room, Unit next_lines, bool must_stay) {
  if (run.is_only_seen) return true;  // they stand where the text is read
  if (run.collects_notes) {
    for (const Note* note : notes) run.notes.push_back({note});
    return true;
  }
  const PageState before = run.Save();
  bool may_follow = false;  // on the next page
  for (const Note* note : notes) {
    if (run.notes.empty()) room -= MeasureSeparator(run);
    const bool must_begin = must_stay && !may_follow;
    // The first note of a line that must stay is measured with at least kLeastNote, even where the
    // room is smaller or negative.
    std::optional<Unit> height = Measure(run, {note}, std::max(room, must_begin ? kLeastNote : 0), must_begin);
    if (!height && !must_stay && !may_follow) {
      run.TakeBack(before);
      return false;
    }
    // The note takes all the room. With a room of 1000 and 300 for the next lines it is tried with
    // 700, and keeps the 1000 if it can't begin in that.
    if (height == room && room > next_lines)
      if (const auto less = Measure(run, {note}, room - next_lines, false)) height = less;
    Add(run, {note}, height.value_or(0));
    room -= height.value_or(0);
    // Behind one that takes a whole page, the others can't begin on that of the line.
    const Unit page = std::max(run.paper->GetRoom().y - kLeastText, 0);
    if (room <= 0 && note != notes.back()) may_follow |= Measure(run, {note}, page, true) == page;
  }
  return true;
}

std::vector<WaitingNote> EndNotes(PaginationRun& run, const PlacementContext& column, const NoteEnd& end) {
  // Taken out first, as PlaceNotes uses run.notes to gather the notes that stand in notes.
  const std::vector<WaitingNote> notes = std::exchange(run.notes, {});
  const Unit top = std::min(column.height - std::exchange(run.state.note_height, 0), end.lowest_top);
  if (notes.empty()) return {};
  const PageState before = run.Save();
  std::vector<WaitingNote> waiting = PlaceNotes(run, notes, column, top, end.must_begin);
  const Group* notice = run.document.note_notice.get();
  if (waiting.empty() || !notice || !end.of_page) return waiting;
  // Only the first try shows whether notes go on and the notice is due. It is taken back to place
  // them above the notice, and if that leaves them no room, they are placed again without it.
  run.TakeBack(before);
  if (auto above = PlaceAboveNotice(run, notes, column, top, *notice)) return std::move(*above);
  return PlaceNotes(run, notes, column, top, end.must_begin);
}

Unit MeasureNotes(PaginationRun& run, const std::vector<WaitingNote>& notes, Unit width, Unit most) {
  const PageState before = run.Save();
  run.note_width = width;
  AddAll(run, notes, most - MeasureSeparator(run));
  const Unit height = run.state.note_height;
  run.TakeBack(before);
  return std::min(height, most);
}

}  // namespace qox::Layout
