// Makes the pages of a flow document, one at a time.
#pragma once

#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/sections/PageBody.h"

namespace qox::Layout {

class Pagination {
public:
  // These must outlive it. Raises an error when the margins leave no room. Who makes pages of many documents lends all
  // of them one set of fonts, to which it has added those that they bring along.
  Pagination(const FlowDocument& document, iContentHandler& output, RunInfo& info, const PageTotals& totals,
             std::shared_ptr<FontChooser> fonts = nullptr);

  // Adds fonts that go before the installed ones. They must be there before the first page.
  void AddFonts(std::shared_ptr<FontSupport::iFontProvider> fonts) { m_run.fonts.AddProvider(std::move(fonts)); }

  bool PaginateNextPage();  // false when there is no more page; a document has one at least
  bool IsDone() const { return m_next.IsDone(); }

  // For those who show pages while there come more: from now on, pages can be made once more.
  void KeepStarts() { m_keeps_starts = true; }
  // The next page will be this one, counted from 1, or the last one before it whose start is kept. Returns its number;
  // without any, nothing changes.
  uint32_t GoBackTo(uint32_t page);
  // Must be called when something has changed that stands on this page, but on none before. Goes back to where the
  // change can't be seen yet. What the last pages have told may be wrong now, such as their count.
  uint32_t ContentChanged(uint32_t page);

  const PageName& GetPageName() const { return m_run.page_name; }  // of the last page that was made

private:
  // All that is different at the beginning of each page
  struct PageStart {
    BodyStart next;
    PageState state{};
    PageName name{0, NumberFormat::decimal, 0, {}};
    const Section* section = nullptr;  // of the page before; null: there is none
    std::map<uint64_t, LinkedText> linked_texts{};
  };

  void GoTo(const PageStart& start);
  void NamePage(bool begins_section, bool is_other);
  BodyStart PlaceToScale(Area room);
  BodyStart PlaceAroundFloats(Area room);
  void WritePage();
  bool IsLeftBlank() const;
  void LeaveBlank();

  iContentHandler& m_output;
  PaginationRun m_run;
  BodyStart m_next;
  const Section* m_section = nullptr;  // that the page in hand belongs to
  uint32_t m_count = 0;                // paragraphs of the document
  bool m_keeps_starts = false;
  std::map<uint32_t, PageStart> m_starts;  // by their pages
};

}  // namespace qox::Layout
