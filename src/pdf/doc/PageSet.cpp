#include "pdf/doc/PageSet.h"

#include <algorithm>
#include <unordered_set>

#include "base/core/Exception.h"
#include "base/text/PageRange.h"
#include "sdf/read/FileScan.h"

namespace qox::PDF {

namespace {

std::vector<PageSpan> ReadSpans(const char* ranges, int32_t page_count) {
  std::vector<PageSpan> spans;
  if (!ParsePageRanges(page_count, ranges, &spans)) {
    QOX_FAIL(
        "Unable to extract data because the specified input page range is invalid. Please specify a page number or a "
        "range of numbers, such as \"1-2,5,8-\".\n");
  }
  return spans;
}

}  // namespace

PageSet::PageSet(const char* ranges, int32_t page_count) {
  for (const auto& [first, last] : ReadSpans(ranges, page_count)) AddRange(first, last);
}

PageSet PageSet::OfExisting(const char* ranges, uint32_t page_count) {
  constexpr int32_t kNoLast = INT32_MAX - 1;
  PageSet pages;
  for (const auto& [first, last] : ReadSpans(ranges, kNoLast))
    pages.AddRange(static_cast<uint32_t>(first), std::min(static_cast<uint32_t>(last), page_count));
  return pages;
}

void PageSet::AddPage(uint32_t one_page) {
  QOX_REQUIRE_AS("one_page > 0", one_page > 0, "Page numbers can't be equal to zero");
  m_pages.push_back(one_page);
}

void PageSet::AddRange(uint32_t first, uint32_t last, uint32_t filter) {
  if (filter > e_odd) return;
  // Nobody needs more numbers than a document can have pages, and all up to the last one would fill the memory.
  const uint64_t end = std::min<uint64_t>(last, uint64_t(first) + SDF::kMaxObjectNumber);
  const uint32_t step = filter == e_all ? 1 : 2;
  const bool is_wanted = filter == e_all || first % 2 == (filter == e_odd);
  for (uint64_t page = uint64_t(first) + !is_wanted; page <= end; page += step) AddPage(static_cast<uint32_t>(page));
}

PageSet PageSet::Sorted() const {
  PageSet result = *this;
  std::ranges::sort(result.m_pages);
  const auto repeated = std::ranges::unique(result.m_pages);
  result.m_pages.erase(repeated.begin(), repeated.end());
  return result;
}

PageSet PageSet::Unique() const {
  PageSet result;
  std::unordered_set<uint32_t> seen(m_pages.size());
  for (uint32_t page : m_pages)
    if (seen.insert(page).second) result.m_pages.push_back(page);
  return result;
}

PageSet PageSet::ClippedTo(uint32_t page_count) const {
  PageSet result;
  for (uint32_t page : m_pages)
    if (page > 0 && page <= page_count) result.m_pages.push_back(page);
  return result;
}

}  // namespace qox::PDF
