#include "layout/paginate/pages/Pagination.h"

#include "base/core/Exception.h"

namespace qox::Layout {

namespace {

Vec GetRoom(const PageFormat& page) {
  return {page.width - page.margins[Direction::left] - page.margins[Direction::right],
          page.height - page.margins[Direction::up] - page.margins[Direction::down]};
}

Sides<Unit> GetGaps(const BoxBorder& border) {
  Sides<Unit> gaps;
  for (size_t side = 0; side < 4; ++side) gaps.of[side] = border.of[side].GetRoom() - border.of[side].GetWidth();
  return gaps;
}

}  // namespace

Pagination::Pagination(const FlowDocument& document, iContentHandler& output, RunInfo& info)
    : m_output(output), m_run(info) {
  for (const Element* element = document.sections.First(); element; element = element->Next()) {
    const Section& section = *As<Section>(element);
    const Vec room = GetRoom(section.page);
    QOX_REQUIRE(room.x > 0 && room.y > 0, "The margins leave no room on the page");
    for (const Element* child = section.First(); child; child = child->Next()) ++m_count;
  }
  BeginSection(document.sections.First());
}

void Pagination::BeginSection(const Element* section) {
  m_section = As<Section>(section);
  if (!m_section) return;
  m_room = GetRoom(m_section->page);
  m_next = m_section->First();
}

bool Pagination::PaginateNextPage() {
  if (IsDone()) return false;
  m_run.drawing.Clear();
  Column column;
  while (!column.is_full && m_next) PlaceParagraph(*As<Paragraph>(m_next), column);

  const PageFormat& page = m_section->page;
  m_output.BeginPage({page.width, page.height});
  m_output.MoveBy({page.margins[Direction::left], page.margins[Direction::up]});
  m_run.drawing.Play(m_output);
  m_output.EndPage();
  m_run.info.progress = static_cast<double>(m_done) / std::max(m_count, 1u);
  if (!m_next) BeginSection(m_section->Next());
  return true;
}

void Pagination::PlaceParagraph(const Paragraph& paragraph, Column& column) {
  m_run.info.Check();
  if (!m_lines) {
    m_run.styles.ForgetMany();
    m_lines.emplace(m_run, paragraph);
  }
  const ResolvedParagraph& format = m_run.styles.Get(paragraph.style);
  if (m_lines->GetPosition() == 0) {
    if (format.begins_page && column.y > 0) {
      column.is_full = true;
      return;
    }
    column.below += format.before + format.border[Direction::up].GetRoom();
  }
  const size_t under = m_run.drawing.GetPlace();
  const Unit top = column.y + column.below, y = column.y;
  m_run.drawing.BeginTag({"P", m_done + 1});
  const bool is_done = PlaceLines(column);
  m_run.drawing.EndTag();
  if (column.y > y) DrawBox(format, under, top, column.y);
  if (!is_done) return;
  column.below += format.after + format.border[Direction::down].GetRoom();
  m_next = m_next->Next();
  m_lines.reset();
  ++m_done;
}

void Pagination::DrawBox(const ResolvedParagraph& format, size_t under, Unit top, Unit bottom) {
  const Unit left = format.start_indent + std::min(format.first_indent, 0), right = m_room.x - format.end_indent;
  const Area box{left, top, right - left, bottom - top};
  DrawBorder(format.border, box, m_run.drawing, under);
  if (format.background >> 24) m_run.drawing.FillRectUnder(under, Grow(box, GetGaps(format.border)), format.background);
}

bool Pagination::PlaceLines(Column& column) {
  while (m_lines->Make(m_room.x)) {
    PlaceLine(column);
    if (column.is_full && m_lines->HasMore()) return false;
  }
  return true;
}

// A line that doesn't fit waits for the next page, but for one that is higher than any page.
void Pagination::PlaceLine(Column& column) {
  const LineHeight& height = m_lines->GetHeight();
  const Unit baseline = column.y + column.below + height.ascent;
  const bool is_empty = height.ascent + height.descent == 0;
  if (!is_empty) {
    if (column.y > 0 && baseline + height.descent > m_room.y) {
      column.is_full = true;
      return;
    }
    column.y = baseline + height.descent;
    column.below = height.below;
  }
  column.is_full = m_lines->GetEnd() == LineEnd::page || m_lines->GetEnd() == LineEnd::column;
  m_lines->Accept({0, baseline});
}

}  // namespace qox::Layout
