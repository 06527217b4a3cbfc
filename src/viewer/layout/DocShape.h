// The shapes of all pages of a document, those that are still to come among them.
#pragma once

#include <vector>

#include "pdf/doc/PDFDoc.h"
#include "viewer/layout/PageRecord.h"

namespace qox::View {

class DocShape {
public:
  DocShape() { Clear(); }

  // Reads all pages. The caller holds the document's lock.
  void Read(const PDF::PDFDoc& doc, PDF::PageBox box);
  void Clear();  // one page is expected then
  // A page that arrived. Those between it and the known ones are there, too, but unread. False: it changes nothing.
  bool SetPage(const PDF::Page& page, uint32_t number);
  // How many pages may follow the known ones. False: it changes nothing.
  bool SetExpectedPages(uint32_t count);
  void MarkAllUnread();
  bool HasUnreadPages() const;

  const std::vector<PageRecord>& Records() const noexcept { return m_records; }  // never empty
  uint32_t NumPages() const noexcept;  // without the expected ones, but at least 1
  bool IsPage(int64_t number) const noexcept { return number >= 1 && number <= NumPages(); }
  // Over all pages that were ever known. 0: none was
  double LongestSide() const noexcept { return m_longest; }
  double LongestShortSide() const noexcept { return m_longest_short; }

private:
  void Append(uint32_t count, PageRecord::Kind kind);  // with the shape of the last one
  void Measure(const PageRecord& page);
  void DropExpected();

  std::vector<PageRecord> m_records;
  uint32_t m_num_expected = 0;
  double m_longest = 0, m_longest_short = 0;
  PDF::PageBox m_box = PDF::PageBox::crop;
};

}  // namespace qox::View
