// A list of page numbers, from 1, that an operation applies to: in the order in which they were added, with repeats.
#pragma once

#include <cstdint>
#include <vector>

namespace qox::PDF {

class PageSet {
public:
  enum Filter : uint32_t { e_all, e_even, e_odd };

  PageSet() = default;
  PageSet(const char* ranges, int32_t page_count);  // "1-2,5,8-"; a number behind the last page means that one
  // The same for whoever changes pages: numbers that have no page choose none.
  static PageSet OfExisting(const char* ranges, uint32_t page_count);

  void AddPage(uint32_t number);
  void AddRange(uint32_t first, uint32_t last, uint32_t filter = e_all);

  const std::vector<uint32_t>& GetPages() const noexcept { return m_pages; }
  PageSet Sorted() const;                        // each number once
  PageSet Unique() const;                        // the same in the order of the set
  PageSet ClippedTo(uint32_t page_count) const;  // without the numbers that have no page

private:
  std::vector<uint32_t> m_pages;
};

}  // namespace qox::PDF
