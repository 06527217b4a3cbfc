// Page ranges as people type them: "3", "2-5", "7-", "1, 4-6, 9". Numbers outside the document mean its nearest page.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

namespace qox {

using PageSpan = std::pair<int32_t, int32_t>;  // first and last page

bool ParsePageRange(int32_t page_count, const char* text, int32_t* first, int32_t* last);
// The ranges come sorted and merged. A failure leaves the list as it was.
bool ParsePageRanges(int32_t page_count, const char* text, std::vector<PageSpan>* ranges);

}  // namespace qox
