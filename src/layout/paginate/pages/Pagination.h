// Makes the pages of a flow document, one at a time.
#pragma once

#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/sections/PageBody.h"

namespace qox::Layout {

class Pagination {
public:
  // These must outlive it. Raises an error when the margins leave no room.
  Pagination(const FlowDocument& document, iContentHandler& output, RunInfo& info, const PageTotals& totals);

  // Adds fonts that go before the installed ones. They must be there before the first page.
  void AddFonts(std::shared_ptr<FontSupport::iFontProvider> fonts) { m_run.fonts.AddProvider(std::move(fonts)); }

  bool PaginateNextPage();  // false when there is no more page; a document has one at least
  bool IsDone() const { return m_next.IsDone(); }
  const PageName& GetPageName() const { return m_run.page_name; }  // of the last page that was made

private:
  void NamePage(bool begins_section, bool is_other);
  BodyStart PlaceAroundFloats(Area room);
  void WritePage();
  bool IsLeftBlank() const;
  void LeaveBlank();

  iContentHandler& m_output;
  PaginationRun m_run;
  BodyStart m_next;
  const Section* m_section;  // that the page in hand belongs to
  uint32_t m_count = 0;      // paragraphs of the document
};

}  // namespace qox::Layout
