/*
 * Reads page numbers and spans from typed text in one pass, left to right. A Reader holds the text
 * still unread, and ReadItem takes one page or span from it; the two public functions check what
 * may surround an item, the end of the text or a comma. Blanks are dropped at the start and after
 * each token, so the tests for an end need to look at one character only. Results are written only
 * on success.
 */
#include "base/text/PageRange.h"

#include <algorithm>

#include "base/core/Ascii.h"
#include "base/core/StringRef.h"

namespace qox {
namespace {

class Reader {
public:
  Reader(int32_t page_count, const char* text) : m_page_count(page_count), m_rest(text) { SkipBlanks(); }

  bool AtEnd() const { return m_rest.empty(); }
  bool AtDigit() const { return IsDigit(m_rest.Front()); }
  bool AtItemEnd() const { return AtEnd() || m_rest.Front() == ','; }

  int32_t ReadPage() {
    int64_t page = 0;
    // Capped after each digit, so that a number of any length stays within 64 bits.
    for (char c : m_rest.TakeWhile(IsDigit)) page = std::min<int64_t>(page * 10 + (c - '0'), INT32_MAX);
    SkipBlanks();
    // With 10 pages, "0" gives 1 and "99" gives 10.
    return static_cast<int32_t>(std::min<int64_t>(std::max<int64_t>(page, 1), m_page_count));
  }

  bool Consume(StringRef text) {
    if (!m_rest.ConsumePrefix(text)) return false;
    SkipBlanks();
    return true;
  }

  // The dash of text programs as well: one byte in Windows-1252, three in UTF-8.
  bool ConsumeDash() { return Consume("-") || Consume("\x97") || Consume("\xE2\x80\x93") || Consume("\xE2\x80\x94"); }

  int32_t PageCount() const { return m_page_count; }

private:
  void SkipBlanks() { m_rest = m_rest.TrimStart(" "); }

  int32_t m_page_count;
  StringRef m_rest;
};

// "-5" starts at page 1, "7-" runs to the last page, and "-" alone is the whole document. "5-2"
// fails.
bool ReadItem(Reader& in, PageSpan* item) {
  item->first = in.AtDigit() ? in.ReadPage() : 1;
  item->second = item->first;
  if (in.AtItemEnd()) return true;
  if (!in.ConsumeDash()) return false;
  item->second = in.AtDigit() ? in.ReadPage() : in.PageCount();
  return in.AtItemEnd() && item->first <= item->second;
}

std::vector<PageSpan> Merge(std::vector<PageSpan> items) {
  std::ranges::sort(items);
  std::vector<PageSpan> merged;
  for (const PageSpan& item : items) {
    // The 1 joins neighbours too: 1-3 and 4-6 become 1-6. Sorting has put the lower first pages in
    // front, so a look at the last span is enough.
    if (!merged.empty() && item.first <= merged.back().second + 1)
      merged.back().second = std::max(merged.back().second, item.second);
    else
      merged.push_back(item);
  }
  return merged;
}

}  // namespace

bool ParsePageRange(int32_t page_count, const char* text, int32_t* first, int32_t* last) {
  Reader in(page_count, text);
  PageSpan range(1, page_count);
  if (!in.AtEnd() && !(ReadItem(in, &range) && in.AtEnd())) return false;
  *first = range.first;
  *last = range.second;
  return true;
}

bool ParsePageRanges(int32_t page_count, const char* text, std::vector<PageSpan>* ranges) {
  Reader in(page_count, text);
  std::vector<PageSpan> items;
  if (in.AtEnd()) {
    ranges->emplace_back(1, page_count);
    return true;
  }
  do {
    // ReadItem would take an empty item for page 1, so "1,,3" and "1," are refused here.
    if (in.AtItemEnd() || !ReadItem(in, &items.emplace_back())) return false;
  } while (in.Consume(","));
  *ranges = Merge(std::move(items));
  return true;
}

}  // namespace qox
