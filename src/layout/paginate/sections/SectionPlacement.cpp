/*
 * Fills the room of a page with sections, row after row, and reports where the next page has to go
 * on. PlaceSections drives a placer that lives for one page; its loop hands each section to
 * PlaceSection, which goes through PlaceColumns to PlaceColumn, where the text and its notes are
 * placed. The position to go on from, with the notes that are left over, is kept in m_next and
 * changes as the page fills. Columns above a further section are placed several times to balance
 * them, which relies on the run's saved state.
 */
#include "layout/paginate/sections/SectionPlacement.h"

#include <algorithm>
#include <span>

#include "base/core/Exception.h"
#include "layout/paginate/flow/ChildrenPlacement.h"
#include "layout/paginate/notes/NoteArea.h"

namespace qox::Layout {
namespace {

constexpr Unit kBalanceSteps = 300;  // of the page's height, in which that of columns is chosen

class SectionPlacer {
public:
  SectionPlacer(PaginationRun& run, const BodyStart& start, Area room) : m_run(run), m_next(start), m_room(room) {}

  // Leaves the loop when the page can take no more: content goes on or waits, the next section
  // needs a page or column that isn't there, or notes are left over. m_next then says where to
  // resume.
  BodyStart Place() {
    if (!m_next.section) {  // only notes are left
      const PlacementContext page = MakeContext();
      m_run.drawing.MoveBy(page.origin);
      BeginNotes(m_run, m_next.notes, page, false);
      m_next.notes = EndNotes(m_run, page);
      m_run.drawing.MoveBy(Vec{} - page.origin);
      return m_next;
    }
    for (;;) {
      const ResultBox placed = PlaceSection(*m_next.section);
      // Waiting helps only behind something that stands already. At the top of the first column
      // the next page would offer nothing better, and pages would be made without end.
      QOX_REQUIRE(placed.outcome != Outcome::waits || m_y > 0 || m_column > 0, "The content fits on no page");
      if (placed.outcome == Outcome::goes_on) m_next.rest = placed.rest;
      // Notes stand at the bottom, so a page that has them counts as full and its content isn't
      // moved down by GetSpare.
      m_is_full = placed.outcome != Outcome::done || m_note_height > 0;
      if (placed.outcome != Outcome::done) return m_next;
      m_next.rest = nullptr;
      m_run.state.lines_in_section = 0;
      const Section& last = *m_next.section;
      m_next.section = As<Section>(last.Next());
      m_row_height = std::max(m_row_height, placed.height);
      if (!SharesPage(m_next.section) || placed.ends == Break::page || !m_next.notes.empty()) return m_next;
      if (m_next.section->start == Section::Start::column) {
        // The section goes on in the row of the last one, so the columns have to match in number
        // and one has to be free. If the last one ended in column 1 of 0 to 2, this one begins in
        // column 2, and another one behind that needs a new page.
        if (m_next.section->columns.count != last.columns.count || (m_column = m_last_column + 1) >= last.columns.count)
          return m_next;
        continue;
      }
      // A new row begins below the highest section of the last one. Notes of that row keep their
      // place at the bottom, so their height is taken off the room for good.
      m_y += std::exchange(m_row_height, 0);
      m_column = 0;
      m_above = placed.below;
      m_room.height -= std::exchange(m_note_height, 0);
    }
  }

  Unit GetHeight() const { return m_y + m_row_height; }
  Unit GetSpare() const { return m_is_full ? 0 : std::max(m_room.height - GetHeight(), 0); }  // below the content

  // Several columns or sections have notes, which have to stand below all of them.
  bool MustShareNotes() const {
    // Sections of one column that stand below each other have to share in any case, columns only
    // if the document wants it. While the run collects notes, m_has_notes stays false, and so does
    // the answer.
    const bool are_many = m_sections > 1 || m_most_columns > 1;
    return m_has_notes && are_many && (m_run.document.notes_span_columns || m_most_columns == 1);
  }

private:
  bool SharesPage(const Section* section) const {
    return section && section->start != Section::Start::page && section->page.width == m_run.paper->width &&
           section->page.height == m_run.paper->height;
  }

  PlacementContext MakeContext() const {
    const PageFormat& page = m_next.section ? m_next.section->page : *m_run.paper;
    return {.origin = {m_run.GetLeftMargin(page), m_room.y + m_y},
            .width = std::max(page.GetRoom().x, 1),
            .height = m_room.height - m_y,
            .above = m_above,
            .is_empty = m_y == 0};
  }

  ResultBox PlaceSection(const Section& section) {
    const PlacementContext context = MakeContext();
    const PageState before = m_run.Save();
    ++m_sections;
    m_most_columns = std::max(m_most_columns, section.columns.count);
    const ResultBox whole = PlaceColumns(section, context, {});
    const Section* next = As<Section>(section.Next());
    const bool is_last_row = SharesPage(next) && next->start == Section::Start::below;
    // The first pass fills the columns one after the other. It stands unless the section begins
    // its row, ended here without notes and has another one below it; only then is it worth
    // balancing.
    if (section.columns.count <= 1 || m_column > 0 || !is_last_row) return whole;
    return whole.outcome == Outcome::done && m_note_height == 0 ? Balance(section, context, before) : whole;
  }

  // Columns before a section that goes on below them end at about the same height, unless they have notes: these stand
  // at the end of the page. Each gets as low as it can while those behind it get no higher; many columns share one
  // height.
  ResultBox Balance(const Section& section, PlacementContext context, const PageState& before) {
    constexpr uint32_t kMany = 7;
    constexpr Unit kMostDifference = 1600;
    // One column needs no height of its own: the last one gets what the search ends with.
    const size_t own_heights = section.columns.count < kMany ? section.columns.count - 1 : 0;
    const Unit precision = std::max(context.height / kBalanceSteps, 40);
    std::vector<Unit> heights;
    const auto place = [&](Unit height) {
      m_run.TakeBack(before);
      context.height = height;
      return PlaceColumns(section, context, heights);
    };
    Unit height = context.height, too_low = 0;  // all fits into the former
    const Unit highest = height;
    context.is_tried = true;
    for (;;) {
      // Halves the range between a height that holds everything and one that doesn't. Six lines of
      // 260 in two columns with a height of 3120: 1560 and 780 hold them, 390 and 585 don't, and
      // the search closes in on 780.
      while (height - too_low > precision) {
        const Unit middle = too_low + (height - too_low) / 2;
        (place(middle).outcome == Outcome::done ? height : too_low) = middle;
      }
      // If no lower height held everything, the whole one is used as in the first pass, without
      // the flag. Otherwise it stays set for the final placement too, which so gives the same
      // result as the trial that succeeded.
      context.is_tried &= height < highest;  // some content fits only when it can't wait
      if (heights.size() == own_heights) return place(height);
      heights.push_back(height);
      // The next search starts from the height just found and lowers the columns behind the fixed
      // ones, by at most this difference.
      too_low = std::max(height - kMostDifference, 0);
    }
  }

  // The first ones may have heights of their own.
  ResultBox PlaceColumns(const Section& section, PlacementContext context, std::span<const Unit> heights) {
    const Unit height = context.height;
    const uint32_t count = std::max(section.columns.count, 1u);
    const Unit room = context.width, left = context.origin.x;
    const bool right_to_left = section.columns.right_to_left;
    Unit begin = 0;
    uint32_t last = m_column;
    ResultBox all;
    RestPtr rest = m_next.rest;
    for (uint32_t column = 0; column < count; ++column) {
      const auto [width, gap] = section.columns.Get(column, room);
      // Sections before this one in the row stand in these columns. Their widths still count for
      // the position.
      if (column < m_column) {
        begin += width + gap;
        continue;
      }
      context.width = width;
      context.height = column < heights.size() ? heights[column] : height;
      // From right to left the offset counts from the other edge: in a room of 3200 with columns
      // of 1500 the first one begins at 1700.
      context.origin.x = left + (right_to_left ? room - begin - width : begin);
      const ResultBox placed = PlaceColumn(section, rest, context, column + 1 == count);
      // Only the first column can make the whole section wait. When a later one does, text stands
      // already, so the section goes on, and rest stays where the column before it ended.
      if (placed.outcome == Outcome::waits && column == m_column) return placed;
      all.outcome = placed.outcome == Outcome::waits ? Outcome::goes_on : placed.outcome;
      all.ends = placed.ends;
      all.height = std::max(all.height, placed.height);
      all.below = count == 1 ? placed.below : 0;
      if (placed.outcome != Outcome::waits) rest = placed.rest;
      last = column;
      if (placed.outcome == Outcome::done || placed.ends == Break::page) break;
      begin += width + gap;
    }
    if (all.outcome == Outcome::goes_on) all.rest = rest;
    if (all.outcome == Outcome::done) m_last_column = last;
    // The loop has changed the context's origin and width, so the lines need a new one for the
    // whole row.
    if (section.columns.has_lines && count > 1) DrawLines(section, MakeContext(), all.height);
    return all;
  }

  void DrawLines(const Section& section, const PlacementContext& context, Unit height) {
    constexpr Unit kWidth = 20;
    Unit end = 0;  // of the columns so far and their gaps
    for (uint32_t column = 0; column + 1 < section.columns.count; ++column) {
      const auto [width, gap] = section.columns.Get(column, context.width);
      end += width + gap;
      // Here end lies behind the gap, so half a gap back is its middle: columns of 1000 with a gap
      // of 400 give 1400 - 200 = 1200, or 3200 - 1400 + 200 = 2000 from the right in a room of
      // 3200.
      const Unit middle = section.columns.right_to_left ? context.width - end + gap / 2 : end - gap / 2;
      m_run.drawing.FillRect({context.origin.x + middle - kWidth / 2, context.origin.y, kWidth, height}, 0xFF000000);
    }
  }

  // Text waits for the notes that are left from before, so that its own ones stand on the page of their numbers.
  ResultBox PlaceColumn(const Section& section, const RestPtr& rest, PlacementContext context, bool is_last) {
    const Vec& place = context.origin;
    m_run.drawing.MoveBy(place);
    const bool may_wait = !m_next.notes.empty();
    if (!m_run.collects_notes) BeginNotes(m_run, m_next.notes, context, !rest);
    context.is_empty &= !may_wait;
    m_run.line_numbers = section.line_numbers ? &*section.line_numbers : nullptr;
    // Saved behind BeginNotes, so that taking back the text leaves what that call has done.
    const PageState before = m_run.Save();
    ResultBox placed = PlaceChildren(m_run, section, rest, context);
    if (placed.outcome == Outcome::waits) m_run.TakeBack(before);
    if (placed.outcome == Outcome::waits && may_wait) {
      // Text that waits for a page break has nothing to gain from the next column or page if
      // enough room is left beside the old notes. It is placed again as if the column were empty,
      // and can't wait any more.
      const bool begins_page = placed.ends == Break::page && context.height - m_run.state.note_height > kLeastText;
      context.is_empty = true;
      placed = begins_page ? PlaceChildren(m_run, section, rest, context)
                           : ResultBox{.outcome = Outcome::goes_on, .rest = rest};
    }
    m_run.line_numbers = nullptr;
    if (!m_run.collects_notes) {
      m_note_height = std::max(m_note_height, m_run.state.note_height);
      m_has_notes |= !m_run.notes.empty();
      const bool ends_page = is_last || placed.outcome == Outcome::done || placed.ends == Break::page;
      // What doesn't fit here is handed to BeginNotes in the next column, or goes to the next page
      // with m_next.
      m_next.notes = EndNotes(
          m_run, context, {.lowest_top = section.notes.follow_text ? placed.height : kEndless, .of_page = ends_page});
    }
    m_run.drawing.MoveBy(Vec{} - place);
    return placed;
  }

  PaginationRun& m_run;
  BodyStart m_next;
  Area m_room;
  Unit m_y = 0, m_above = 0;  // what stands already, and what it keeps free
  // Beside what stands already: sections may begin in the next column of the last one.
  uint32_t m_column = 0, m_last_column = 0;
  Unit m_row_height = 0;
  bool m_is_full = false;
  Unit m_note_height = 0;  // at the bottom of the section in hand
  uint32_t m_sections = 0, m_most_columns = 0;
  bool m_has_notes = false;
};

}  // namespace

PlacedSections PlaceSections(PaginationRun& run, const BodyStart& start, Area room) {
  SectionPlacer placer(run, start, room);
  // The first section on the page decides for all of them. Since the spare height is known only at
  // the end, everything is drawn into a box that is moved afterwards: by half of it for the
  // middle, by all of it for what comes after that.
  const Alignment down = start.section ? start.section->down : Alignment::begin;
  const bool is_moved = down > Alignment::begin;
  const uint32_t box = is_moved ? run.drawing.Open() : 0;
  BodyStart next = placer.Place();
  if (is_moved) {
    run.drawing.Close();
    run.drawing.MoveBox(box, {0, down == Alignment::middle ? placer.GetSpare() / 2 : placer.GetSpare()});
  }
  return {std::move(next), placer.GetHeight(), placer.MustShareNotes()};
}

}  // namespace qox::Layout
