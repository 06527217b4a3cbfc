/*
 * Breaks a paragraph into lines and keeps the line in hand in members until Accept draws it. Make
 * settles the edges, then FindEnd counts the clusters that fit, Measure finds the height and Align
 * the start, tabs and stretch; the last two rely on the count that FindEnd left. The text moves on
 * only in Accept, so Make can be called again with another width for the same clusters. GetRest
 * packs the place, the line count and the owed line for a later builder, which takes them up
 * through ContinueParagraph.
 */
#include "layout/paginate/lines/LineBuilder.h"

#include <algorithm>

#include "layout/paginate/insets/InlineObjects.h"

namespace qox::Layout {
namespace {

Fine MeasureTab(PaginationRun& run, const ResolvedParagraph& format) {
  if (!format.spaces_per_tab) return ToFine(format.tab_width);
  const std::vector<FontPiece> space = run.fonts.Choose(run.fonts.Keep(format.text), " ");
  // Counted in 64 bits and then capped, as many spaces of a big font could overflow 32.
  const int64_t width =
      int64_t{SumAdvances(run.shaper.Shape(" ", *space[0].face).glyphs).value} * format.spaces_per_tab;
  return Fine(static_cast<int32_t>(std::min<int64_t>(width, ToFine(kWidestLine).value)));
}

// Seen from where the text begins. Word processors and slides see it like this, too; for all others start is left.
Justification GetJustification(const ResolvedParagraph& format, DocumentKind made_for) {
  const bool turns = made_for == DocumentKind::text || made_for == DocumentKind::slides;
  if (!format.right_to_left || turns) return format.justification;
  // Make mirrors the finished line, so what shall stand on the left is put at the end here. Centre
  // and justify are the same from both sides.
  if (format.justification == Justification::start) return Justification::end;
  return format.justification == Justification::end ? Justification::start : format.justification;
}

LineStart BeginParagraph(PaginationRun& run, const Paragraph& paragraph, Unit width) {
  const ResolvedParagraph& format = run.styles.Get(paragraph.style);
  const Unit room = width - format.start_indent - format.first_indent - format.end_indent;
  return {ParagraphText(run, JoinText(run, paragraph, room), 0), 0, true};
}

LineStart ContinueParagraph(PaginationRun& run, const Paragraph& paragraph, const LineStart& start) {
  const uint32_t position = start.text.GetPosition();
  auto joined = JoinRest(run, paragraph, start.text.GetJoined(), position);
  // When joining gives the same object again, the start serves as it is. Otherwise the text is
  // built anew from the same position, and the line count and the owed line carry on.
  if (joined == start.text.GetJoined()) return start;
  return {ParagraphText(run, std::move(joined), position), start.lines, start.must_follow};
}

}  // namespace

LineBuilder::LineBuilder(PaginationRun& run, const Paragraph& paragraph, const RestPtr& rest, Unit width)
    : LineBuilder(run, run.styles.Get(paragraph.style),
                  rest ? ContinueParagraph(run, paragraph, static_cast<const LineStart&>(*rest))
                       : BeginParagraph(run, paragraph, width)) {}

LineBuilder::LineBuilder(PaginationRun& run, const ResolvedParagraph& format, const LineStart& start)
    : m_run(run),
      m_format(format),
      m_text(start.text),
      m_fitter(m_format, std::max(MeasureTab(run, m_format), Fine(1))),
      m_first_count(start.lines),
      m_first_must_follow(start.must_follow),
      m_line_count(start.lines),
      m_must_follow(start.must_follow) {}

RestPtr LineBuilder::GetRest() const {
  return std::make_shared<LineStart>(m_text.CopyRest(), m_line_count, m_must_follow);
}

bool LineBuilder::StartAgain() {
  if (!m_text.StartAgain()) return false;
  m_line_count = m_first_count;
  m_must_follow = m_first_must_follow;
  return true;
}

// A paragraph from right to left is made like any other, seen from its right side, and then mirrored.
bool LineBuilder::Make(Unit width, LineGap gap) {
  const Unit room = std::min(width, kWidestLine);
  // In a room of 1000, a gap from 0 to 600 becomes one from 400 to 1000 when seen from the right.
  if (m_format.right_to_left) gap = {room - std::min(gap.right, room), room - std::max(gap.left, 0)};
  m_start = ToFine(m_format.start_indent + (m_line_count == 0 ? Unit{m_format.first_indent} : 0));
  if (m_text.GetPosition() == 0) m_start -= FindMarkerShift();
  if (gap.left > 0) m_start = std::max(m_start, ToFine(gap.left));
  Unit right = room - m_format.end_indent;
  // The end goes back to a whole number of cells: with a grid of 200 and no indents, 1050 becomes
  // 1000.
  if (m_format.letter_grid > 0) right -= std::max(right - m_format.start_indent, 0) % m_format.letter_grid;
  const Fine line_end = ToFine(std::min(right, gap.right));
  // In word processing, tab stops count behind the indent, and in older documents behind the margin.
  m_last_stop = m_margin = line_end;
  if (m_run.document.made_for == DocumentKind::text && gap.right >= room) {
    m_margin = std::max(line_end, ToFine(room));
    m_last_stop = m_run.document.tabs_leave_margins ? ToFine(kWidestLine) : m_margin;
  }
  m_fitter.SetRoom(room < kWidestLine ? ToFine(room) : Fine());
  // Unless overflow breaks lines, the text is measured against the widest line, though Align still
  // gets the real end.
  FindEnd(m_format.overflow == Overflow::breaks ? line_end : ToFine(kWidestLine));
  // No cluster is left and no line is owed. A new paragraph and a line break owe one, so an empty
  // paragraph still has its line.
  if (m_count == 0 && !m_must_follow) return false;
  Measure();
  Align(line_end);
  // A start of 100 and a content of 300 in a room of 1000 put the left edge at 600.
  if (m_format.right_to_left) m_start = ToFine(room) - m_start - m_content;
  return true;
}

// How far the marker of a list item reaches back from where the line begins
Fine LineBuilder::FindMarkerShift() {
  const JoinedText& joined = *m_text.GetJoined();
  if (joined.marker_place != Alignment::middle && joined.marker_place != Alignment::end) return {};
  Fine width;
  const TextCluster* cluster;
  for (size_t i = 0; (cluster = m_text.Find(i)) && cluster->end <= joined.marker_end; ++i) width += cluster->width;
  return joined.marker_place == Alignment::middle ? width / 2 : width;
}

Fine LineBuilder::FindMarkerRoomEnd(const ListLevel::MarkerRoom& room) const {
  const Unit column = m_format.start_indent + std::max(m_format.first_indent + room.column, 0);
  return std::max(m_fitter.GetEnd(ToFine(room.gap)), ToFine(column));
}

Fine LineBuilder::GetHyphenWidth(const ResolvedFormat* format) {
  return SumAdvances(m_run.shaper.Shape("-", *m_run.fonts.Choose(format, "-")[0].face).glyphs);
}

// Takes clusters as long as they fit. Then the line ends at the last place where it may, or else inside a word.
void LineBuilder::FindEnd(Fine line_end) {
  m_end = LineEnd::open;
  m_is_hyphenated = m_is_cut = m_has_tabs = false;
  m_fitter.Begin(m_start);
  m_hanging = SIZE_MAX;
  size_t last_break = 0;
  bool is_hyphen_break = false;
  for (m_count = 0; const TextCluster* cluster = m_text.Find(m_count); ++m_count) {
    if (cluster->signal > Signal::tab) {
      m_end = cluster->signal == Signal::line_end   ? LineEnd::line
              : cluster->signal == Signal::page_end ? LineEnd::page
                                                    : LineEnd::column;
      ++m_count;
      return;
    }
    if (cluster->can_begin_line && m_count > 0) {
      const TextCluster& previous = *m_text.Find(m_count - 1);
      const bool needs_hyphen = previous.is_soft_hyphen;
      // A soft hyphen is a place to break only if the hyphen that it then shows still fits.
      if (!needs_hyphen || m_fitter.GetEnd(GetHyphenWidth(m_text.GetPiece(previous).format)) <= line_end) {
        last_break = m_count;
        is_hyphen_break = needs_hyphen;
      }
    }
    const bool is_tab = cluster->signal == Signal::tab;
    // With m_count at 0 the tab is taken all the same, or the line would stay empty and the
    // paragraph never go on.
    if (is_tab && m_count > 0 && EndsBefore(GetTabNumber(*cluster), line_end)) return;
    const Fine text_end = m_fitter.GetTextEnd(line_end);
    const bool fits = is_tab ? m_fitter.GetEnd() < line_end : m_fitter.GetEnd(cluster->width) <= text_end;
    // A space without room does not end the line, and the first cluster is taken even when it is
    // too wide, so that the text moves on.
    if (!fits && !cluster->is_space && m_count > 0 && !MayHang(m_count, line_end)) {
      // Say the cluster 9 has no room and the last break was at 5: a word divided at 7 gives a
      // line of 7 clusters, an undivided one a line of 5. With neither, the 9 before it stay and
      // the line counts as cut.
      const size_t divided = is_hyphen_break ? 0 : DivideWord(last_break, line_end);
      m_is_hyphenated = divided || is_hyphen_break;
      m_is_cut |= !divided && !last_break;
      if (divided || last_break) m_count = divided ? divided : last_break;
      return;
    }
    if (!fits) m_hanging = std::min(m_hanging, m_count);
    m_is_cut |= !fits && m_count == 0 && cluster->signal == Signal::none && !cluster->is_space;
    m_has_tabs |= is_tab;
    Fit(*cluster, line_end);
  }
}

// Documents of word processors go on with a tab in the next line when it has no stop in this one.
bool LineBuilder::EndsBefore(uint32_t tab, Fine line_end) const {
  return m_fitter.HasPassedStop(tab) ||
         (m_run.document.made_for == DocumentKind::text && m_fitter.LacksStop(tab, line_end));
}

// One comma or full stop of East Asian text may stand in the margin.
bool LineBuilder::MayHang(size_t cluster, Fine line_end) {
  // The fitter does not have this mark yet. When another one hangs already, its end is past
  // line_end, and so no second one may.
  if (!m_format.hangs_punctuation || m_fitter.GetEnd() > line_end) return false;
  const StringRef text = m_text.GetText(m_text.Find(cluster - 1)->end, m_text.Find(cluster)->end);
  constexpr StringRef kMarks[] = {"、", "。", "，", "．", "：", "；", "！", "？"};
  return std::ranges::find(kMarks, text) != std::end(kMarks);
}

// In the paragraph, from 1, without the one behind a marker
uint32_t LineBuilder::GetTabNumber(const TextCluster& tab) {
  if (std::ranges::all_of(m_format.tabs, [](const TabStop& stop) { return stop.tab == 0; })) return 1;
  if (m_tab_ends.empty()) {
    const JoinedText& joined = *m_text.GetJoined();
    for (uint32_t i = joined.marker_end ? joined.marker_end + 1 : 0; i < joined.text.size(); ++i)
      if (joined.text[i] == '\t') m_tab_ends.push_back(i + 1);
  }
  // With tabs that end at 3 and 8, the one that ends at 8 gets 2.
  return static_cast<uint32_t>(std::ranges::upper_bound(m_tab_ends, tab.end) - m_tab_ends.begin());
}

void LineBuilder::Fit(const TextCluster& cluster, Fine line_end) {
  if (cluster.signal == Signal::tab) {
    const JoinedText& joined = *m_text.GetJoined();
    const bool has_own_room = joined.marker_room && cluster.end == joined.marker_end + 1;
    if (has_own_room) return m_fitter.AddTabTo(FindMarkerRoomEnd(*joined.marker_room));
    return m_fitter.AddTab(GetTabNumber(cluster), line_end, m_margin, m_last_stop);
  }
  if (m_fitter.WaitsForPoint()) {  // a whole number has it where its digits end
    const char last = m_text.GetText(cluster.end - 1, cluster.end)[0],
               point = m_run.document.has_decimal_comma ? ',' : '.';
    // With a decimal point, 1,234.5 is aligned at its full stop, since the comma between the
    // digits is passed over; in "12 kg" the blank behind the 2 serves as the point.
    if (last >= '0' && last <= '9')
      m_fitter.AddDigit(m_format.right_to_left);
    else if (last == point || (last != '.' && last != ',' && m_fitter.HasDigits()))
      m_fitter.AddPoint();
  }
  m_fitter.AddText(cluster.width);
}

void LineBuilder::Measure() {
  m_height = {};
  if (m_count == 1 && m_end >= LineEnd::page) return;  // a break alone takes no room
  HeightMeter meter(m_format, m_run.document.made_for);
  // An empty line is as high as the format at its place in the text.
  if (m_count == 0) meter.AddText(m_run.fonts.GetHeight(m_text.GetFormat()), *m_text.GetFormat());
  const GlyphPiece* last = nullptr;
  for (size_t i = 0; i < m_count; ++i) {
    const TextCluster& cluster = *m_text.Find(i);
    const GlyphPiece& piece = m_text.GetPiece(cluster);
    if (&piece != last) meter.AddText(m_run.fonts.GetHeight(piece.format, piece.face), *piece.format);
    last = &piece;
    if (cluster.object) meter.AddObject(MeasureObject(m_run, *cluster.object));
  }
  m_height = meter.GetHeight();
}

std::vector<const Note*> LineBuilder::GetNotes() {
  std::vector<const Note*> notes;
  if (m_text.GetJoined()->objects.empty()) return notes;
  for (size_t i = 0; i < m_count; ++i)
    if (const Note* note = As<Note>(m_text.Find(i)->object)) notes.push_back(note);
  return notes;
}

const LineBreak* LineBuilder::GetBreak() {
  // The line end itself is the last cluster; the object of the break is in the one before.
  return m_end == LineEnd::line && m_count > 1 ? As<LineBreak>(m_text.Find(m_count - 2)->object) : nullptr;
}

size_t LineBuilder::CountVisible() {
  size_t count = m_count;
  const auto is_blank = [this](size_t index) {
    const TextCluster& cluster = *m_text.Find(index);
    if (cluster.signal == Signal::tab) return false;  // it may be filled or underlined
    // Spaces at the end hang over the margin, but measured ones count until the first that went
    // past it.
    return (cluster.is_space && (!cluster.is_measured_space || index >= m_hanging)) || cluster.signal != Signal::none;
  };
  while (count > 0 && is_blank(count - 1)) --count;
  return count;
}

// Where the line begins, how wide its tabs are, and how much wider its spaces.
void LineBuilder::Align(Fine line_end) {
  m_tabs.clear();
  m_stretch = {};
  if (m_format.justification == Justification::start && !m_has_tabs && !m_format.right_to_left) return;

  const size_t visible = CountVisible();
  // FindEnd may have fitted clusters that the line then gave back, so the places are worked out
  // anew for the visible ones.
  m_fitter.Begin(m_start);
  m_space_count = 0;
  m_last_tab = 0;
  for (size_t i = 0; i < visible; ++i) {
    const TextCluster& cluster = *m_text.Find(i);
    Fit(cluster, line_end);
    // Room is shared between clusters: of three ideographs the last gets none, which makes two. A
    // tab sets the count back to 0, so text before the last tab stays in place.
    m_space_count += cluster.takes_room && (cluster.is_space || i + 1 < visible);
    if (cluster.signal != Signal::tab) continue;
    m_space_count = 0;
    m_last_tab = i;
  }
  const Fine hyphen = m_is_hyphenated ? GetHyphenWidth(m_text.GetPiece(*m_text.Find(m_count - 1)).format) : Fine();
  const Fine end = m_fitter.GetEnd(hyphen), room = line_end - end;
  m_content = end - m_start;
  m_tabs = m_fitter.TakeTabs();
  Justify(m_format.overflow == Overflow::breaks ? std::max(room, Fine()) : room);  // else it may run on to the left
  m_content += m_stretch;
}

void LineBuilder::Justify(Fine room) {
  const bool goes_on = m_end == LineEnd::open || (m_end == LineEnd::line && m_run.document.stretches_ended_lines);
  // With no cluster behind it the line is the last, which justify leaves unstretched but
  // distribute does not.
  const bool is_last = !goes_on || !m_text.Find(m_count);
  switch (GetJustification(m_format, m_run.document.made_for)) {
    case Justification::end:
      m_start += room;
      break;
    case Justification::center:
      m_start += room / 2;
      break;
    case Justification::justify:
      if (!is_last) m_stretch = std::max(room, Fine());
      break;
    case Justification::distribute:
      m_stretch = std::max(room, Fine());
      if (m_space_count == 0) m_start += room / 2;
      break;
    case Justification::start:
      break;
  }
  // Align adds the stretch to the content, which must not grow when there is nothing to share it.
  if (m_space_count == 0) m_stretch = {};
}

// Clusters are counted from the front of m_text, so the line must be drawn before Take moves it
// on.
void LineBuilder::Accept(Vec baseline) {
  m_run.drawing.MoveBy(baseline);
  Draw();
  m_run.drawing.MoveBy({-baseline.x, -baseline.y});
  m_text.Take(m_count);
  ++m_line_count;
  m_must_follow = m_end == LineEnd::line;
}

}  // namespace qox::Layout
