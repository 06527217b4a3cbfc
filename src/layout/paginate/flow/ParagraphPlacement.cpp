/*
 * Sets the lines of one paragraph into a room, beside and below what floats, and decides how many
 * of them may stay. Place first takes all lines that fit; if the room is full before the text
 * ends, CountAllowed applies the rules for lines that stand together, and a smaller number means
 * taking the run back and placing again. Within a pass, MakeLine finds a gap and fills it, and
 * AddLine checks the height and the notes before it accepts the line. Heights in the result leave
 * out the space below the last line, which is carried separately.
 */
#include "layout/paginate/flow/ParagraphPlacement.h"

#include <algorithm>
#include <optional>

#include "layout/elements/PlainText.h"
#include "layout/paginate/floats/FloatPlacement.h"
#include "layout/paginate/lines/LineBuilder.h"
#include "layout/paginate/lines/LineNumber.h"
#include "layout/paginate/notes/NoteArea.h"

namespace qox::Layout {
namespace {

constexpr uint32_t kMostKeptLines = 10;

bool HasFrame(const ResolvedParagraph& format) {
  // The top byte of the colour is its opacity: at zero there is no background to paint.
  return format.background >> 24 || std::ranges::any_of(format.border.of, &Border::IsVisible);
}

class ParagraphPlacer {
public:
  ParagraphPlacer(PaginationRun& run, const Paragraph& paragraph, const RestPtr& rest, const PlacementContext& context)
      : m_run(run),
        m_paragraph(paragraph),
        m_format(run.styles.Get(paragraph.style)),
        m_rest(rest),
        m_context(context) {}

  ResultBox Place() {
    // A rest has begun already, so neither this break nor the wait for floats applies to it again.
    if (!m_rest && m_format.begins_page && !m_context.is_empty) return {Outcome::waits, Break::page};
    if (!m_rest && MustWaitWithFloats(m_run, m_paragraph, m_context)) return {Outcome::waits};
    const PageState before = m_run.Save();
    ResultBox result = PlaceLines(UINT32_MAX);
    // A finished paragraph or one that ends at a break of its own needs no second look; the rules
    // on kept lines are for rooms that ran full.
    if (result.outcome != Outcome::goes_on || result.ends != Break::none) return result;
    const uint32_t most = CountAllowed(result);
    if (most == m_count) return result;
    if (most == 0) return {Outcome::waits};
    // The first pass has changed the run, with its floats, notes and line counts. All that must be
    // undone before fewer lines are placed, or it would count twice.
    m_run.TakeBack(before);
    return PlaceLines(most);
  }

private:
  ResultBox PlaceLines(uint32_t most) {
    const BoxBorder& border = m_format.border;
    ResultBox result{.below = m_context.above};
    if (!m_rest) {
      // In a shared frame the line between the two takes the place of the upper border. On top of
      // an empty room there is no neighbour to join, so the border is back.
      const bool goes_on = !m_context.is_empty && ShareFrame(m_run, m_paragraph.Previous(), &m_paragraph);
      result.below += GetSpaceBefore() + ((goes_on ? m_format.between : border[Direction::up]).GetRoom());
    }
    const Unit top = result.below;
    std::vector<Tag> tags = m_run.lists.GetTags(m_paragraph);
    tags.push_back({GetTagType(), m_paragraph.GetSerial()});
    if (const Rare<NamedPart>& part = m_paragraph.part)
      tags.push_back({.type = "NonStruct",
                      .serial = ~m_paragraph.GetSerial(),  // serials count upwards, so nothing else has it
                      .properties = {{"id", part->id}, {"alias", part->name}}});
    for (const Tag& tag : tags) m_run.drawing.BeginTag(tag);
    if (!m_rest && m_format.outline_level >= 0) AddHeading(top);
    // Before the lines, which have to run around what floats.
    if (!m_rest) PlaceFloats(m_run, m_paragraph, m_context, m_context.above);
    AddLines(result, most);
    for (size_t i = 0; i < tags.size(); ++i) m_run.drawing.EndTag();
    if (result.height > 0 && HasFrame(m_format)) {
      // A hanging first line widens the frame: with a start indent of 720 and a first indent of
      // -360 it begins at 360. A positive first indent doesn't narrow it.
      const Unit start = m_format.start_indent + std::min<Unit>(m_format.first_indent, 0);
      const Unit end = m_format.end_indent;
      result.frame = {m_format.right_to_left ? end : start, top, m_context.width - end - start, result.height - top};
    }
    // The space after and the lower border belong to the end of the paragraph, so a part that goes
    // on elsewhere has neither.
    if (result.outcome != Outcome::done) return result;
    const bool goes_on = ShareFrame(m_run, &m_paragraph, m_paragraph.Next());
    result.below += m_format.after + (goes_on ? 0 : border[Direction::down].GetRoom());
    ++m_run.state.content;
    return result;
  }

  // Word processors have none on top of a page, unless it begins behind a break.
  Unit GetSpaceBefore() const {
    const bool has_none = m_context.is_overflow && m_run.document.made_for == DocumentKind::text;
    return has_none ? Unit{0} : Unit{m_format.before};
  }

  const char* GetTagType() const {
    static constexpr const char* headings[] = {"H1", "H2", "H3", "H4", "H5", "H6"};
    // Levels count from 0, and deeper ones share the last tag: 0 gives H1, 5 and 7 both give H6.
    if (m_format.outline_level >= 0) return headings[std::min(m_format.outline_level, 5)];
    return m_paragraph.item ? "LBody" : "P";
  }

  void AddHeading(Unit top) {
    std::string title = GetPlainText(m_paragraph);
    if (title.empty()) return;
    // A number implies a list item, which is used below without a check.
    if (const std::string& number = m_run.lists.GetText(m_paragraph); !number.empty()) {
      const ListItem& item = *m_paragraph.item;
      title.insert(0, number + (item.style->FindLevel(item.level)->separator.empty() ? "" : " "));
    }
    m_run.drawing.MoveBy({0, top});
    m_run.drawing.AddHeading(static_cast<uint32_t>(m_format.outline_level), title);
    m_run.drawing.MoveBy({0, -top});
  }

  void AddLines(ResultBox& result, uint32_t most) {
    // The second pass reuses the builder if it can start again; otherwise a new one is made from
    // the same rest.
    if (!m_lines || !m_lines->StartAgain()) m_lines.emplace(m_run, m_paragraph, m_rest, m_context.width);
    LineBuilder& lines = *m_lines;
    m_gaps.clear();
    m_baseline.reset();
    for (m_count = 0; MakeLine(lines, result); ++m_count) {
      // The line is made before the limit is checked, so text that ends exactly at the limit
      // counts as done and not as going on. A line refused here isn't accepted and belongs to the
      // rest.
      if (m_count == most || !AddLine(lines, result)) {
        result.outcome = m_count ? Outcome::goes_on : Outcome::waits;
        break;
      }
      if (result.ends == Break::none) continue;
      // A break behind the last line leaves the paragraph done, and just the break is reported.
      // The line is counted by hand, as leaving the loop skips the increment.
      if (lines.HasMore()) result.outcome = Outcome::goes_on;
      ++m_count;
      break;
    }
    if (result.outcome == Outcome::goes_on) result.rest = lines.GetRest();
  }

  // Beside what floats there may be several lines next to each other. A word that is too long for the room there goes
  // below it.
  bool MakeLine(LineBuilder& lines, ResultBox& result) {
    if (m_run.obstacles.IsEmpty()) return lines.Make(m_context.width);
    const Unit top = result.below;
    for (;;) {
      if (m_gaps.empty()) FindGaps(result, top);
      if (!lines.Make(m_context.width, m_gaps.front())) return false;
      // A cut word is accepted at full width, where no other place would be wider. In a narrower
      // gap the line is dropped and made again for the next one.
      if (!lines.IsCut() || m_gaps.front() == LineGap{0, m_context.width}) return true;
      m_gaps.erase(m_gaps.begin());
      if (!m_gaps.empty()) continue;
      // The space below is measured from the height reached so far: with an origin at 100, a
      // height of 40 and a row from 150 to 162, it becomes 22.
      result.below = m_row.y + m_row.height - m_context.origin.y - result.height;
      m_baseline.reset();
    }
  }

  bool IsCleared() const {
    const bool is_left_free = m_gaps.front().left <= 0, is_right_free = m_gaps.back().right >= m_context.width;
    // Cleared on both sides means one single gap over the whole width; cleared on one side, just
    // the outermost gap there has to touch the edge. Needs at least one gap.
    if (m_clears_left && m_clears_right) return is_left_free && is_right_free && m_gaps.size() == 1;
    return m_clears_left ? is_left_free : !m_clears_right || is_right_free;
  }

  // For a line of the paragraph's own font, as far up as there is room for one.
  void FindGaps(ResultBox& result, Unit top) {
    const FontHeight& font = m_run.fonts.GetHeight(m_run.fonts.Keep(m_format.text));
    m_baseline.reset();
    const Unit end = std::min(m_context.height, kMostUnits - 1 - m_context.origin.y);  // what floats may end nowhere
    while (result.height + result.below <= end) {
      m_row = {m_context.origin.x, m_context.origin.y + result.height + result.below, m_context.width,
               std::max(font.line_ascent + font.line_descent, 1)};
      m_gaps = m_run.obstacles.GetGaps(m_row);
      if (!m_gaps.empty() && IsCleared()) return;
      // Jumps to where the next obstacle ends instead of trying each height in between.
      result.below = m_run.obstacles.GetNextEnd(m_row) - m_context.origin.y - result.height;
      m_is_below_float = true;
    }
    // Otherwise the space below stays past the end of the room, and AddLine turns the line down.
    if (MustBegin(result)) result.below = top;  // it stands on top
    m_gaps = {{0, m_context.width}};
  }

  // No other room has more for the first line, unless something floats in this one.
  bool MustBegin(const ResultBox& result) const {
    // The first line in an empty room is placed even if it is too high, or it would wait in every
    // room anew.
    if (!m_context.is_empty || result.height > 0) return false;
    return !m_is_below_float || !IsInLaterColumn(m_run, m_paragraph, m_context);
  }

  // A line that doesn't fit waits for the next room, but for one that is higher than any.
  bool AddLine(LineBuilder& lines, ResultBox& result) {
    const LineHeight& height = lines.GetHeight();
    // Lines side by side in one row share the baseline of the first. A new row begins below the
    // last: a height of 40, 5 below it and an ascent of 10 give 55.
    const Unit baseline = m_baseline.value_or(result.height + result.below + height.ascent);
    // A line without height needs no room, so it is accepted even at the very end and moves
    // nothing.
    if (height.ascent + height.descent > 0) {
      const bool is_first = MustBegin(result);
      const Unit end = m_context.height - baseline - height.descent;
      // What remains under the line must still hold the notes.
      if (!is_first && end < m_run.GetNoteRoom()) return false;
      const std::vector<const Note*> notes = lines.GetNotes();
      if (!notes.empty() && !AddNotes(m_run, notes, end - m_run.state.note_height, GetRoomForNext(height), is_first))
        return false;
      // Beside others, the row keeps the largest extent of its lines; a new row starts from its
      // own.
      const Unit below = m_baseline ? std::max(result.below, height.below) : height.below;
      result.height = std::max(m_baseline ? result.height : 0, baseline + height.descent);
      result.below = below;
    }
    // Relies on the order of LineEnd: page and column come last.
    if (lines.GetEnd() >= LineEnd::page) result.ends = lines.GetEnd() == LineEnd::page ? Break::page : Break::column;
    if (m_run.line_numbers && !m_baseline && height.ascent + height.descent > 0) NumberLine(baseline);
    const LineBreak* line_break = lines.GetBreak();
    // Kept for the next row, where FindGaps goes down until these sides are free.
    m_clears_left = line_break && line_break->clears_left;
    m_clears_right = line_break && line_break->clears_right;
    lines.Accept({0, baseline});
    if (!m_gaps.empty()) m_gaps.erase(m_gaps.begin());
    // A line that ends for good leaves the rest of its row empty. While gaps remain, the baseline
    // is held so that the next line stands beside this one.
    if (lines.GetEnd() != LineEnd::open) m_gaps.clear();
    m_baseline = m_gaps.empty() ? std::nullopt : std::optional(baseline);
    return true;
  }

  // Of the lines that have to stand with this one
  Unit GetRoomForNext(const LineHeight& height) const {
    const uint32_t count = m_rest ? 0 : std::min(m_format.first_lines + m_format.last_lines, kMostKeptLines);
    // With 2 first and 2 last lines, the first line asks for 4 - 0 - 2 = 2 more of its own height;
    // from the third on it is nothing.
    return count > m_count + 2
               ? static_cast<Unit>(count - m_count - 2) * (height.ascent + height.descent + height.below)
               : 0;
  }

  // The lines of tables and of what floats aren't counted.
  void NumberLine(Unit baseline) {
    if (m_context.is_in_table || m_run.is_in_float || m_run.is_only_seen || !m_format.has_line_numbers) return;
    PageState& state = m_run.state;
    // All three counts advance, whichever is shown, and each gives the number of lines before this
    // one. Their order must match the values of restart, which picks one.
    const int32_t counts[] = {state.lines_on_page++, state.lines_in_section++, state.lines++};
    DrawLineNumber(m_run, counts[static_cast<size_t>(m_run.line_numbers->restart)], baseline);
  }

  // How many of the lines that fit may stay, when the others go on elsewhere. None: all wait.
  uint32_t CountAllowed(const ResultBox& result) {
    // Waiting makes sense for a paragraph that hasn't begun, and if the room holds something else
    // or this is a trial.
    const bool can_wait = !m_rest && (!m_context.is_empty || m_context.is_tried);
    if (can_wait && m_format.keeps_together) return 0;
    const uint32_t first_lines = m_rest ? 1 : std::max(m_format.first_lines, 1u);
    uint32_t allowed = m_count;
    // If 9 lines fit and 1 is left over where 2 must stand together, one more goes along and 8
    // stay. CountNext gives at most last_lines, so the difference can't wrap around.
    if (m_format.last_lines > 1) allowed -= std::min(allowed, m_format.last_lines - CountNext(result.rest));
    if (allowed >= first_lines) return allowed;
    // If the rules can't be met and waiting is no way out, all lines that fit stay, so that each
    // room gets on with the text.
    return can_wait ? 0 : m_count;
  }

  // Lines in the next room, up to those that must stand together there.
  uint32_t CountNext(const RestPtr& rest) {
    const PageState before = m_run.Save();
    LineBuilder lines(m_run, m_paragraph, rest);
    uint32_t count = 0;
    // A trial with the width of this room and without floats, undone afterwards. It stops as soon
    // as enough lines are found, however long the text is.
    for (; count < m_format.last_lines && lines.Make(m_context.width); ++count) lines.Accept({});
    m_run.TakeBack(before);
    return count;
  }

  PaginationRun& m_run;
  const Paragraph& m_paragraph;
  const ResolvedParagraph& m_format;
  const RestPtr& m_rest;
  const PlacementContext& m_context;
  std::optional<LineBuilder> m_lines;
  uint32_t m_count = 0;  // of them in this room

  // The line in hand, beside what floats: on the page, and what is still free of it
  Area m_row{};
  std::vector<LineGap> m_gaps;
  bool m_is_below_float = false;
  bool m_clears_left = false, m_clears_right = false;  // the next row is free of it on these sides
  std::optional<Unit> m_baseline;                      // when another line stands beside it already
};

}  // namespace

bool ShareFrame(PaginationRun& run, const Element* one, const Element* other) {
  const Paragraph *first = As<Paragraph>(one), *second = As<Paragraph>(other);
  if (!first || !second) return false;
  const ResolvedParagraph &a = run.styles.Get(first->style), &b = run.styles.Get(second->style);
  const bool has_sides = a.border[Direction::left].IsVisible() || a.border[Direction::right].IsVisible();
  // Only word processors take lines above and below for a frame.
  if (run.document.made_for != DocumentKind::text && !has_sides && !(a.background >> 24)) return false;
  const auto get_left = [](const ResolvedParagraph& format) {
    return format.start_indent + std::min<Unit>(format.first_indent, 0);
  };
  // Compares the left edges rather than the indents: 720 with a first indent of -360 matches 360
  // with none. Both neighbours ask this with the same pair, so one drops its lower border exactly
  // when the other may put the line between in place of its upper one.
  return HasFrame(a) && a.background == b.background && a.border == b.border && a.between == b.between &&
         a.end_indent == b.end_indent && get_left(a) == get_left(b);
}

ResultBox PlaceParagraph(PaginationRun& run, const Paragraph& paragraph, const RestPtr& rest,
                         const PlacementContext& context) {
  return ParagraphPlacer(run, paragraph, rest, context).Place();
}

}  // namespace qox::Layout
