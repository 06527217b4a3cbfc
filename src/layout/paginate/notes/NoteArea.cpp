#include "layout/paginate/notes/NoteArea.h"

#include <algorithm>
#include <iterator>

#include "layout/paginate/flow/ChildrenPlacement.h"

namespace qox::Layout {
namespace {

constexpr Unit kGap = 240, kLine = 20;         // above the notes, and between them and the text
constexpr Unit kLeastNote = 480;               // of a note that must stand on the page of its number
constexpr Unit kLeastText = 2880;              // that notes from the page before leave, or a quarter
constexpr Unit kSeparatorWidth = 2 * 72 * 40;  // of the line above

ResultBox Place(PaginationRun& run, const WaitingNote& note, const PlacementContext& room) {
  const LineNumbers* line_numbers = std::exchange(run.line_numbers, nullptr);
  run.drawing.BeginTag({"Note", note.note->GetSerial()});
  const ResultBox result = PlaceChildren(run, *note.note, note.rest, room);
  run.drawing.EndTag();
  run.line_numbers = line_numbers;
  return result;
}

// How high the whole note is, with the notes that it has itself. Of a higher one than `most` only that much is placed:
// a long note is measured again for each column.
Unit Measure(PaginationRun& run, const WaitingNote& note, Unit most) {
  const PageState before = run.Save();
  const Unit room = before.note_height + kGap + most;  // the notes before it, and the area that its own may begin
  const ResultBox result = Place(run, note, {.width = run.note_width, .height = room});
  const bool begins_area = before.notes == 0 && !run.notes.empty();
  const Unit own_notes = run.state.note_height - before.note_height - (begins_area ? kGap : 0);
  run.TakeBack(before);
  const bool is_higher = result.outcome != Outcome::done && result.ends == Break::none;
  return is_higher ? most : std::min(result.height + result.below + own_notes, most);
}

void Add(PaginationRun& run, const WaitingNote& note, Unit height) {
  if (run.notes.empty()) run.state.note_height = kGap;
  run.notes.push_back(note);
  run.state.note_height += height;
}

}  // namespace

void BeginNotes(PaginationRun& run, const std::vector<WaitingNote>& waiting, const PlacementContext& column,
                bool has_text) {
  run.notes.clear();
  run.state.note_height = 0;
  run.note_width = column.width;
  Unit room = column.height - kGap - (has_text ? std::min(kLeastText, column.height / 4) : 0);
  for (const WaitingNote& note : waiting) {
    const Unit height = Measure(run, note, std::max(room, 0));
    Add(run, note, height);
    room -= height;
  }
}

bool AddNotes(PaginationRun& run, std::span<const Note* const> notes, Unit room, bool must_stay) {
  if (run.is_only_seen) return true;  // they stand where the text is read
  const PageState before = run.Save();
  for (const Note* note : notes) {
    if (run.notes.empty()) room -= kGap;
    const Unit height = Measure(run, {note}, std::max(room, kLeastNote));
    if (!must_stay && room < std::min(height, kLeastNote)) {
      run.TakeBack(before);
      return false;
    }
    const Unit taken = std::clamp(room, std::min(height, kLeastNote), height);
    Add(run, {note}, taken);
    room -= taken;
  }
  return true;
}

std::vector<WaitingNote> EndNotes(PaginationRun& run, const PlacementContext& column, Unit lowest_top) {
  std::vector<WaitingNote> waiting;
  std::vector<WaitingNote> notes = std::exchange(run.notes, {});
  const Unit top = std::min(column.height - std::exchange(run.state.note_height, 0), lowest_top);
  if (notes.empty()) return waiting;
  run.drawing.BeginTag({});
  run.drawing.FillRect({0, top + kGap / 2, std::min(kSeparatorWidth, column.width), kLine}, 0xFF000000);
  run.drawing.EndTag();
  PlacementContext room{.width = column.width, .above = 0};
  Unit y = top + kGap;
  for (size_t i = 0; i < notes.size(); ++i) {  // they may have notes themselves, which come last
    const WaitingNote note = notes[i];
    room.origin = column.origin + Vec{0, y};
    room.height = column.height - y;
    room.is_empty = y == top + kGap;
    run.drawing.MoveBy({0, y});
    const PageState before = run.Save();
    const ResultBox placed = waiting.empty() ? Place(run, note, room) : ResultBox{Outcome::waits};
    if (placed.outcome == Outcome::waits) run.TakeBack(before);
    std::ranges::move(std::exchange(run.notes, {}), std::back_inserter(notes));
    run.state.note_height = 0;
    run.drawing.MoveBy({0, -y});
    y += placed.height + placed.below;
    if (placed.outcome != Outcome::done)
      waiting.push_back({note.note, placed.outcome == Outcome::waits ? note.rest : placed.rest});
  }
  return waiting;
}

}  // namespace qox::Layout
