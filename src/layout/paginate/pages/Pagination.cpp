#include "layout/paginate/pages/Pagination.h"

#include "base/core/Exception.h"
#include "layout/paginate/lines/LineBuilder.h"

namespace qox::Layout {

Pagination::Pagination(const FlowDocument& document, iContentHandler& output, RunInfo& info)
    : m_document(document), m_output(output), m_run(info) {
  const PageFormat& page = document.page;
  m_room = {page.width - page.margins[Direction::left] - page.margins[Direction::right],
            page.height - page.margins[Direction::up] - page.margins[Direction::down]};
  QOX_REQUIRE(m_room.x > 0 && m_room.y > 0, "The margins leave no room on the page");
}

bool Pagination::PaginateNextPage() {
  if (IsDone()) return false;
  m_has_pages = true;
  const size_t count = m_document.paragraphs.size();

  m_run.drawing.Clear();
  Column column;
  while (!column.is_full && m_next_paragraph < count) PlaceParagraph(m_document.paragraphs[m_next_paragraph], column);

  const PageFormat& page = m_document.page;
  m_output.BeginPage({page.width, page.height});
  m_output.MoveBy({page.margins[Direction::left], page.margins[Direction::up]});
  m_run.drawing.Play(m_output);
  m_output.EndPage();
  m_run.info.progress = static_cast<double>(m_next_paragraph) / static_cast<double>(std::max<size_t>(count, 1));
  return true;
}

void Pagination::PlaceParagraph(const Paragraph& paragraph, Column& column) {
  m_run.info.Check();
  const ResolvedParagraph& format = *paragraph.format;
  if (m_next_byte == 0) {
    if (format.begins_page && column.y > 0) {
      column.is_full = true;
      return;
    }
    column.below += format.before;
  }
  m_run.drawing.BeginTag({"P", static_cast<uint32_t>(m_next_paragraph) + 1});
  const bool is_done = PlaceLines(paragraph, column);
  m_run.drawing.EndTag();
  if (!is_done) return;
  column.below += format.after;
  ++m_next_paragraph;
  m_next_byte = 0;
}

bool Pagination::PlaceLines(const Paragraph& paragraph, Column& column) {
  LineBuilder lines(m_run, paragraph, m_next_byte);
  while (lines.Make(m_room.x)) {
    PlaceLine(lines, column);
    m_next_byte = lines.GetPosition();
    if (column.is_full && lines.HasMore()) return false;
  }
  return true;
}

// A line that doesn't fit waits for the next page, but for one that is higher than any page.
void Pagination::PlaceLine(LineBuilder& lines, Column& column) {
  const LineHeight& height = lines.GetHeight();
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
  column.is_full = lines.GetEnd() == LineEnd::page || lines.GetEnd() == LineEnd::column;
  lines.Accept({0, baseline});
}

}  // namespace qox::Layout
