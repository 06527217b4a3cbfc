#include "layout/paginate/pages/Pagination.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "layout/paginate/flow/ChildrenPlacement.h"
#include "layout/paginate/sections/PageFrame.h"

namespace qox::Layout {

Pagination::Pagination(const FlowDocument& document, iContentHandler& output, RunInfo& info, const PageTotals& totals)
    : m_output(output), m_run(document, info, totals), m_section(As<Section>(document.First())) {
  m_run.page_name.number = 0;
  for (const Element* element = &document; element; element = NextInTree(*element, document)) {
    m_count += element->GetKind() == Kind::paragraph;
    const Section* section = As<Section>(element);
    if (!section) continue;
    const Vec room = section->page.GetRoom();
    QOX_REQUIRE(room.x > 0 && room.y > 0, "The margins leave no room on the page");
  }
}

bool Pagination::PaginateNextPage() {
  if (IsDone()) return false;
  m_run.drawing.CutTo(0);
  m_run.styles.ForgetMany();
  NamePage();
  const Area room = PlaceHeaderAndFooter(m_run, *m_section, !m_rest);
  m_run.drawing.MoveBy({room.x, room.y});
  const PlacementContext context{.origin = {room.x, room.y}, .width = room.width, .height = room.height};
  const ResultBox body = PlaceChildren(m_run, *m_section, m_rest, context);
  m_run.drawing.MoveBy({-room.x, -room.y});
  QOX_REQUIRE(body.outcome != Outcome::waits, "The content fits on no page");
  WritePage();
  m_rest = body.rest;
  if (!m_rest) m_section = As<Section>(m_section->Next());
  return true;
}

void Pagination::NamePage() {
  PageName& name = m_run.page_name;
  const bool begins_anew = !m_rest && m_section->first_number;
  name = {begins_anew ? *m_section->first_number : name.number + 1, m_section->number_format, m_section->GetSerial()};
}

void Pagination::WritePage() {
  const PageFormat& page = m_section->page;
  m_output.BeginPage({page.width, page.height});
  m_run.drawing.Play(m_output);
  m_output.EndPage();
  ++m_run.state.page;
  m_run.info.progress = static_cast<double>(m_run.state.content) / std::max(m_count, 1u);
}

}  // namespace qox::Layout
