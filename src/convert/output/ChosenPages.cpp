/*
 * Turns a list split at commas into page numbers. Each item is read as a range with a first page,
 * a last one and a step, and its numbers go into one set, so items may overlap and come in any
 * order.
 */
#include "convert/output/ChosenPages.h"

#include <algorithm>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"

namespace qox::PDF {
namespace {

// Both ends belong to it; with last below first it is empty.
struct Range {
  uint32_t first, last;
  uint32_t step = 1;
};

// What follows the digits doesn't matter: 0 when there are none.
uint32_t ReadNumber(StringRef text) {
  text = text.TrimStart(" ");
  uint64_t number = 0;
  // Cutting at each digit keeps the product far from overflow, however long the number is.
  for (const char c : text.TakeWhile(IsDigit)) number = std::min<uint64_t>(number * 10 + (c - '0'), INT32_MAX);
  return static_cast<uint32_t>(number);
}

// Every second page, from the first even or odd one on
Range SkipOthers(Range range, bool are_even) {
  // For even pages 3-9 starts at 4 and gives 4, 6, 8; for odd ones it starts at 3.
  return {range.first + (range.first % 2 == (are_even ? 1 : 0)), range.last, 2};
}

Range ReadRange(StringRef item, uint32_t page_count) {
  const auto [from, to] = item.SplitAtChar('-');
  const uint32_t first = from.empty() ? 1 : ReadNumber(from), last = to.empty() ? page_count : ReadNumber(to);
  QOX_REQUIRE_AS("(r1>0 && r2>0)", first > 0 && last > 0, "Incorrect Syntax for Pagelist %s",
                 item.ToStdString().c_str());
  // "9-4" is read as 4 to 9. The first page isn't cut: of 10 pages, "12-15" becomes 12 to 10,
  // which is empty.
  const Range range{std::min(first, last), std::min(std::max(first, last), page_count)};
  if (to.FindFirstOf("eE") != StringRef::kNotFound) return SkipOthers(range, true);
  if (to.FindFirstOf("oO") != StringRef::kNotFound) return SkipOthers(range, false);
  return range;
}

Range ReadItem(StringRef item, uint32_t page_count) {
  if (item.Contains('-')) return ReadRange(item, page_count);
  const Range all{1, page_count};
  if (item == "even" || item == "e" || item == "E") return SkipOthers(all, true);
  if (item == "odd" || item == "o" || item == "O") return SkipOthers(all, false);
  const uint32_t page = ReadNumber(item);
  // A last page of 0 makes the range empty, both for pages past the end and for items without
  // digits.
  return {page, page <= page_count ? page : 0};
}

}  // namespace

std::set<uint32_t> FindChosenPages(StringRef list, uint32_t page_count) {
  std::set<uint32_t> pages;
  for (const StringRef item : list.Split(',')) {
    const Range range = ReadItem(item, page_count);
    for (uint32_t page = std::max(range.first, 1u); page <= range.last; page += range.step) pages.insert(page);
  }
  return pages;
}

}  // namespace qox::PDF
