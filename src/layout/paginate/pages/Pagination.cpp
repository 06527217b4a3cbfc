/*
 * Pages come out one per call. The constructor checks the sections and sets the start;
 * PaginateNextPage then clears what the last page left in m_run, names the page, places header,
 * footer and body, and plays the recorded drawing to the output. m_next says where the body goes
 * on: it joins one page to the next and ends the run once it is done. When starts are kept, what a
 * page begins with is stored under its number, and GoBackTo and ContentChanged restore it to go on
 * from there.
 */
#include "layout/paginate/pages/Pagination.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "layout/paginate/sections/PageFrame.h"

namespace qox::Layout {

Pagination::Pagination(const FlowDocument& document, iContentHandler& output, RunInfo& info, const PageTotals& totals,
                       std::shared_ptr<FontChooser> fonts)
    : m_output(output), m_run(document, info, totals, std::move(fonts)) {
  GoTo({{As<Section>(document.First())}});
  // One walk over the whole tree counts the paragraphs for the progress and checks the sections,
  // so a bad one far down fails here, before the first page is written. PlaceToScale divides by
  // the scales, which is why 0 is refused.
  for (const Element* element = &document; element; element = NextInTree(*element, document)) {
    m_count += element->GetKind() == Kind::paragraph;
    const Section* section = As<Section>(element);
    if (!section) continue;
    const Vec room = section->page.GetRoom();
    QOX_REQUIRE(room.x > 0 && room.y > 0, "The margins leave no room on the page");
    QOX_REQUIRE(section->page.scale_across > 0 && section->page.scale_down > 0, "The scale of a page must be above 0");
  }
}

bool Pagination::PaginateNextPage() {
  if (IsDone()) return false;
  const TimedSection timed(m_run.info.timer, SectionTimer::e_layout);
  // The start must be stored before the lines below change anything: m_section is still that of
  // the page before, which is_other needs when the page is made again.
  if (m_keeps_starts)
    m_starts[m_run.state.page] = {m_next, m_run.state, m_run.page_name, m_section, m_run.linked_texts};
  m_run.drawing.CutTo(0);
  m_run.floats.clear();
  m_run.obstacles.Clear();
  m_run.styles.ForgetMany();
  // Without a rest, nothing of the section has been placed yet. With one it may still be new to
  // this page, when it began below another section on the page before.
  const bool begins_section = m_next.section && !m_next.rest;
  const bool is_other = m_next.section && m_next.section != m_section;
  if (m_next.section) m_section = m_next.section;
  m_run.paper = &m_section->page;
  NamePage(begins_section, is_other);
  // m_next stays as it is, so the next call finds the same section again, on a page of the other
  // parity.
  if (begins_section && IsLeftBlank()) return LeaveBlank(), true;
  m_run.state.lines_on_page = 0;
  m_next = PlaceToScale(PlaceHeaderAndFooter(m_run, *m_section, begins_section));
  WritePage();
  return true;
}

uint32_t Pagination::GoBackTo(uint32_t page) {
  // With starts for 1 to 5, page 3 finds 4 and steps back to 3, and page 1000 finds the end and
  // steps back to 5.
  auto start = m_starts.upper_bound(page);
  if (start == m_starts.begin()) return m_run.state.page;
  GoTo((--start)->second);
  return start->first;
}

// The first element of the page may be gone, and pages that were left blank begin with the same one.
uint32_t Pagination::ContentChanged(uint32_t page) {
  const auto changed = m_starts.find(page);
  if (changed != m_starts.end()) {
    const BodyStart& lost = changed->second.next;
    auto first = changed;
    // A blank page and the one after it have the same section and rest, so the starts of both go,
    // along with those that follow.
    while (first != m_starts.begin() && std::prev(first)->second.next.rest == lost.rest &&
           std::prev(first)->second.next.section == lost.section)
      --first;
    m_starts.erase(first, m_starts.end());
  }
  m_run.ForgetDocument();
  // With no start left it begins anew, and GoBackTo then only returns the number of that first
  // page.
  if (m_starts.empty()) GoTo({{As<Section>(m_run.document.First())}});
  return GoBackTo(page);
}

void Pagination::GoTo(const PageStart& start) {
  m_next = start.next;
  m_run.state = start.state;
  m_run.page_name = start.name;
  // Where there was no page before, the first section stands in, so that it doesn't count as
  // another one.
  m_section = start.section ? start.section : start.next.section;
  m_run.linked_texts = start.linked_texts;
}

// Sections that begin on a right or a left page wait for one.
bool Pagination::IsLeftBlank() const {
  const bool is_odd = m_run.state.page % 2 == 1;
  return m_section->first_page == (is_odd ? Section::FirstPage::even : Section::FirstPage::odd);
}

void Pagination::LeaveBlank() {
  m_output.BeginPage({m_section->page.width, m_section->page.height});
  m_output.EndPage();
  m_run.page_name.section = 0;  // it is none of the pages that its section counts
  ++m_run.state.page;
}

// Printed sheets are smaller or larger than life. Their headers are not.
BodyStart Pagination::PlaceToScale(Area room) {
  const double across = m_section->page.scale_across, down = m_section->page.scale_down;
  if (across == 1 && down == 1) return PlaceAroundFloats(room);
  // The shift keeps the corner of the room in place: x becomes across * x + room.x * (1 - across),
  // which for room.x is room.x again.
  m_run.drawing.BeginTransform({across, 0, 0, down, room.x * (1 - across), room.y * (1 - down)});
  // At a scale of 2, a room 3200 high holds 1600 of content, which fills 3200 once drawn.
  room.width = static_cast<Unit>(std::lround(room.width / across));
  room.height = static_cast<Unit>(std::lround(room.height / down));
  const BodyStart next = PlaceAroundFloats(room);
  m_run.drawing.EndTransform();
  return next;
}

// What floats may cover text that was placed before it. Then the page is made again, around it.
BodyStart Pagination::PlaceAroundFloats(Area room) {
  constexpr int kMostTries = 24;
  const PageState before = m_run.Save();
  for (int tries = 1;; ++tries) {
    BodyStart next = PlaceBody(m_run, m_next, room);
    // The 24th try is taken as it is, settled or not, so that floats and text that keep moving
    // each other can't go on forever.
    if (tries == kMostTries || m_run.obstacles.IsSettled()) return next;
    m_run.obstacles.KeepForNextTry();
    if (tries + 1 == kMostTries) m_run.obstacles.ForgetKnown();
    // Each try must begin from the same state, or what the last one placed would count twice.
    m_run.TakeBack(before);
  }
}

// A section that began below another one has its first number on that page, though the page has the other's.
void Pagination::NamePage(bool begins_section, bool is_other) {
  PageName& name = m_run.page_name;
  int32_t number = name.number + 1;
  // With a first number of 5, a section that begins the page gets 5, and one that began below
  // another on the page before gets 6 here.
  if (m_section->first_number && (begins_section || is_other)) number = *m_section->first_number + !begins_section;
  name = {number, m_section->number_format, m_section->GetSerial(), m_section->chapter};
}

void Pagination::WritePage() {
  const PageFormat& page = m_section->page;
  m_output.BeginPage({page.width, page.height});
  if (m_run.document.background) {
    // The rectangle goes into a copy, as the document's own shape serves for the other pages too.
    const auto background = std::make_shared<Shape>(*m_run.document.background);
    background->AddRect({0, 0, page.width, page.height});
    m_output.BeginTag({});
    m_output.AddShape(background);
    m_output.EndTag();
  }
  const auto play_floats = [&](bool behind_text) {
    for (const FloatLayer& layer : m_run.floats)
      if (layer.is_behind_text == behind_text) layer.drawing.Play(m_output);
  };
  // Floats that come again go below the others, then lower levels below higher ones. Equal ones
  // keep the order in which they were placed.
  std::ranges::stable_sort(m_run.floats, {},
                           [](const FloatLayer& layer) { return std::pair(!layer.comes_again, layer.level); });
  play_floats(true);
  m_run.drawing.Play(m_output);
  play_floats(false);
  m_output.EndPage();
  ++m_run.state.page;
  // A document without paragraphs would divide by 0.
  m_run.info.progress = static_cast<double>(m_run.state.content) / std::max(m_count, 1u);
}

}  // namespace qox::Layout
