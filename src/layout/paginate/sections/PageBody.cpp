#include "layout/paginate/sections/PageBody.h"

#include <algorithm>
#include <iterator>

#include "layout/paginate/notes/NoteArea.h"
#include "layout/paginate/notes/PageNotes.h"

namespace qox::Layout {
namespace {

// A page whose notes stand below all of its columns and sections. The more room they take, the less text there is, and
// the fewer notes it has: the least room in which they fit is searched for.
class PageWithNotes {
public:
  PageWithNotes(PaginationRun& run, const BodyStart& start, Area room)
      : m_run(run), m_start(start), m_room(room), m_before(run.Save()) {
    m_run.has_old_notes = !start.notes.empty();
  }

  BodyStart Place() {
    if (MustTextWait()) return PlaceNotesAlone();
    Fits(0);
    if (m_notes.empty()) return m_body.next;
    const size_t all = m_notes.size();
    const Unit height = Measure(m_notes);
    if (!Fits(height)) {
      if (height < m_most) return m_body.next;  // they have breaks, which no room can mend
      // Of long ones each begins at least.
      constexpr Unit kLeastLine = 400;
      for (Unit more = height; !BeginAll() && m_room.height - more > kLeastLine;)
        Fits(more += (m_room.height - more) / 2);
      if (!BeginAll()) Fits(height);
    } else if (m_notes.size() < all) {
      FindLeastHeight(height);
    }
    return m_body.next;
  }

private:
  // From one in which they fit. The line whose notes are too long for it by a little stays, if these begin below it.
  void FindLeastHeight(Unit height) {
    constexpr Unit kPrecision = 400;
    Unit too_low = 0, needed = Measure(m_notes);
    size_t fitting = m_overflows ? 0 : m_notes.size(), begun = 0;
    while (needed > too_low ? height > needed : height - too_low > kPrecision) {
      const Unit next = needed > too_low ? needed : too_low + (height - too_low) / 2;
      if (Fits(next)) {
        height = next;
        if (next == needed && m_notes.size() == fitting) break;
        fitting = m_overflows ? 0 : m_notes.size();
        needed = Measure(m_notes);
      } else {
        too_low = next;
        begun = BeginAll() ? m_notes.size() : 0;
      }
    }
    const Unit best = begun > fitting ? too_low : height;
    if (best != m_tried) Fits(best);
  }

  Unit Measure(const std::vector<WaitingNote>& notes) {
    m_run.TakeBack(m_before);
    m_tried = -1;
    return notes.empty() ? 0 : MeasurePageNotes(m_run, notes, m_room, m_most);
  }

  // Notes from the page before come first, so that the text's own notes stand on the page of their numbers.
  bool MustTextWait() {
    if (!m_start.section) return true;
    return m_start.rest && !m_start.notes.empty() && Measure(m_start.notes) == m_most;
  }

  BodyStart PlaceNotesAlone() {
    BodyStart next = m_start;
    next.notes = PlacePageNotes(m_run, m_start.notes, m_room, m_room.height, true);
    return next;
  }

  bool BeginAll() const {
    const std::vector<WaitingNote>& waiting = m_body.next.notes;
    return waiting.empty() || (waiting.size() == 1 && waiting.front().rest);
  }

  // Text that needs more room than the notes leave wouldn't get any lower.
  bool Fits(Unit note_height) {
    m_run.TakeBack(m_before);
    m_tried = note_height;
    m_run.collects_notes = true;
    Area room = m_room;
    room.height -= note_height;
    m_body = PlaceSections(m_run, {m_start.section, m_start.rest}, room);
    m_run.collects_notes = false;
    m_notes = m_start.notes;
    std::ranges::move(std::exchange(m_run.notes, {}), std::back_inserter(m_notes));
    m_overflows = m_body.height > room.height;
    const bool follow_text = !m_notes.empty() && GetSection(m_notes.front()).notes.follow_text;
    m_body.next.notes = PlacePageNotes(m_run, m_notes, m_room, note_height, !m_start.notes.empty(),
                                       follow_text ? m_body.height : kEndless);
    return m_body.next.notes.empty() || m_overflows;
  }

  PaginationRun& m_run;
  const BodyStart& m_start;
  const Area m_room;
  const Unit m_most = m_room.height - std::min(kLeastText, m_room.height / 4);  // for notes beside text
  const PageState m_before;
  // The last try
  Unit m_tried = 0;
  PlacedSections m_body{};
  std::vector<WaitingNote> m_notes;
  bool m_overflows = false;
};

}  // namespace

BodyStart PlaceBody(PaginationRun& run, const BodyStart& start, Area room) {
  const PageState before = run.Save();
  const Section* section = start.notes.empty() ? start.section : &GetSection(start.notes.front());
  if (section->columns.count <= 1 || !run.document.notes_span_columns) {
    PlacedSections body = PlaceSections(run, start, room);
    if (!body.must_share_notes) return std::move(body.next);
    run.TakeBack(before);
  }
  return PageWithNotes(run, start, room).Place();
}

}  // namespace qox::Layout
