// Makes the pages of a flow document, one at a time.
#pragma once

#include "layout/document/FlowDocument.h"
#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

class LineBuilder;

class Pagination {
public:
  // These must outlive it. Raises an error when the margins leave no room.
  Pagination(const FlowDocument& document, iContentHandler& output, RunInfo& info);

  bool PaginateNextPage();  // false when there is no more page; a document has one at least
  bool IsDone() const { return m_has_pages && !m_next; }

private:
  struct Column {
    Unit y = 0;      // what is filled
    Unit below = 0;  // that the last line keeps free
    bool is_full = false;
  };

  void PlaceParagraph(const Paragraph& paragraph, Column& column);
  bool PlaceLines(const Paragraph& paragraph, Column& column);  // false when some wait for the next page
  void DrawBox(const ResolvedParagraph& format, size_t under, Unit top, Unit bottom);
  void PlaceLine(LineBuilder& lines, Column& column);

  const FlowDocument& m_document;
  iContentHandler& m_output;
  PaginationRun m_run;
  Vec m_room;  // between the margins

  const Element* m_next;             // what goes on the next page
  uint32_t m_next_byte = 0;          // of its text
  uint32_t m_done = 0, m_count = 0;  // elements
  bool m_has_pages = false;
};

}  // namespace qox::Layout
