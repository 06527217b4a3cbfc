// Makes the pages of a flow document, one at a time.
#pragma once

#include <optional>

#include "layout/document/FlowDocument.h"
#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/lines/LineBuilder.h"

namespace qox::Layout {

class Pagination {
public:
  // These must outlive it. Raises an error when the margins leave no room.
  Pagination(const FlowDocument& document, iContentHandler& output, RunInfo& info);

  bool PaginateNextPage();  // false when there is no more page; a document has one at least
  bool IsDone() const { return !m_section; }

private:
  struct Column {
    Unit y = 0;      // what is filled
    Unit below = 0;  // that the last line keeps free
    bool is_full = false;
  };

  void BeginSection(const Element* section);
  void PlaceParagraph(const Paragraph& paragraph, Column& column);
  bool PlaceLines(Column& column);  // false when some wait for the next page
  void DrawBox(const ResolvedParagraph& format, size_t under, Unit top, Unit bottom);
  void PlaceLine(Column& column);

  iContentHandler& m_output;
  PaginationRun m_run;
  const Section* m_section = nullptr;  // null behind the last one
  Vec m_room;                          // between the margins of its pages
  const Element* m_next = nullptr;     // what goes on the next page; null at the end of the section
  std::optional<LineBuilder> m_lines;  // of that, once it has begun
  uint32_t m_done = 0, m_count = 0;    // elements
};

}  // namespace qox::Layout
