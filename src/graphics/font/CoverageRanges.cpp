/*
 * Builds, combines and queries sets of code points held as a sorted vector of ranges. Text is
 * decoded and sorted first, then AppendMerged joins neighbours and duplicates into ranges, and
 * Union feeds two merged lists through the same step. Lookups search by the start of a range, so
 * whatever fills the vector has to leave it in order.
 */
#include "graphics/font/CoverageRanges.h"

#include <algorithm>
#include <cstdio>
#include <iterator>

namespace qox::FontSupport {
namespace {

constexpr uint32_t kShortText = 512;  // bytes that are looked up one by one

bool NeedsNoGlyph(uint32_t c) { return c < 0x20 || c == 0x200B || c == 0xF8FF || c == 0xFEFF; }

bool ParseCodePoint(StringRef text, uint32_t* value) { return text.TrimStart(" +U0").ParseHexUInt32(value); }

CodeRange ParseRangeItem(StringRef item) {
  const auto [start, end] = item.SplitAtChar('-');
  uint32_t first = 0;
  // The first try also trims zeros, which leaves nothing of "U+0"; the second one keeps them.
  if (!ParseCodePoint(start, &first) && !start.TrimStart(" +U").ParseHexUInt32(&first)) return {};
  if (!item.Contains('-')) return {first, 1};
  uint32_t last = 0;
  if (!ParseCodePoint(end, &last)) return {};
  last = std::min(last, kEndOfUnicode);
  // "U+41-5B" gives 0x41 and a count of 26. An end at or before the start gives an empty range.
  return last > first ? CodeRange{first, last - first} : CodeRange{};
}

std::vector<uint32_t> SortedCodePoints(StringRef utf8) {
  std::vector<uint32_t> code_points;
  // A code point takes at least one byte, so this is room enough.
  code_points.reserve(utf8.size());
  while (!utf8.empty()) {
    uint32_t c;
    // Ends the loop when nothing could be taken off the front; what was gathered until then is
    // kept.
    if (utf8.PopFrontCodePoint(&c) == 0) break;
    if (!NeedsNoGlyph(c)) code_points.push_back(c);
  }
  std::ranges::sort(code_points);
  return code_points;
}

}  // namespace

CoverageRanges CoverageRanges::FromSortedCodePoints(std::span<const uint32_t> code_points) {
  CoverageRanges result;
  // The input has to ascend, but may repeat itself: 41, 41, 42 becomes one range of two. Code
  // point 0 is dropped.
  for (uint32_t c : code_points)
    if (c != 0) result.AppendMerged({c, 1});
  return result;
}

CoverageRanges CoverageRanges::FromText(StringRef utf8) { return FromSortedCodePoints(SortedCodePoints(utf8)); }

std::vector<CodeRange> CoverageRanges::ParseRangeItems(StringRef text) {
  std::vector<CodeRange> items;
  if (text.empty()) return items;
  // Unreadable items keep their place as empty ranges, so positions match those in the text.
  for (StringRef item : text.Split(',')) items.push_back(ParseRangeItem(item));
  return items;
}

CoverageRanges CoverageRanges::ParseRangeText(StringRef text) {
  CoverageRanges result;
  result.m_ranges = ParseRangeItems(text);
  std::ranges::sort(result.m_ranges);
  return result;
}

std::string CoverageRanges::FormatRanges() const {
  std::string text;
  for (const CodeRange& range : m_ranges) {
    // An empty range writes no text but still gets its comma: an empty one before U+41 gives
    // ",U+41".
    if (!text.empty() || &range != m_ranges.data()) text += ',';
    char item[24];
    if (range.count == 1)
      text.append(item, std::snprintf(item, sizeof item, "U+%X", range.first));
    else if (range.count != 0)
      text.append(item, std::snprintf(item, sizeof item, "U+%X-%X", range.first, range.End()));
  }
  return text;
}

uint32_t CoverageRanges::CountCodePoints() const noexcept {
  uint32_t count = 0;
  for (const CodeRange& range : m_ranges) count += range.count;
  return count;
}

std::vector<uint32_t> CoverageRanges::ToCodePoints() const {
  std::vector<uint32_t> code_points;
  code_points.reserve(CountCodePoints());
  for (const CodeRange& range : m_ranges)
    for (uint32_t c = range.first; c != range.End(); ++c) code_points.push_back(c);
  return code_points;
}

void CoverageRanges::AddText(StringRef utf8) { Union(FromText(utf8)); }

void CoverageRanges::AddCodePoints(std::span<const uint32_t> code_points) {
  std::vector<uint32_t> missing;
  // Asks Holds, not CoversCodePoint, as characters that need no glyph aren't to be stored at all.
  for (uint32_t c : code_points)
    if (!NeedsNoGlyph(c) && !Holds(c)) missing.push_back(c);
  std::ranges::sort(missing);
  Union(FromSortedCodePoints(missing));
}

// The range must not start before the last one does. Ranges that touch are joined: {0x41, 2} and
// {0x43, 1} become {0x41, 3}. The larger end wins, so a range inside the last one changes nothing,
// and an empty last range is replaced.
void CoverageRanges::AppendMerged(CodeRange range) {
  if (m_ranges.empty()) {
    m_ranges.push_back(range);
    return;
  }
  CodeRange& last = m_ranges.back();
  if (last.count == 0)
    last = range;
  else if (range.first <= last.End())
    last.count = std::max(last.count, range.End() - last.first);
  else
    m_ranges.push_back(range);
}

void CoverageRanges::Union(const CoverageRanges& other) {
  if (other.empty()) return;
  if (empty()) {
    m_ranges = other.m_ranges;
    return;
  }
  std::vector<CodeRange> all;
  all.reserve(m_ranges.size() + other.m_ranges.size());
  std::ranges::merge(m_ranges, other.m_ranges, std::back_inserter(all));
  // Cleared only now, because the merge above still reads it. Both inputs must be sorted for the
  // merge.
  m_ranges.clear();
  for (const CodeRange& range : all) AppendMerged(range);
}

bool CoverageRanges::Contains(const CoverageRanges& other) const noexcept {
  // Moves forward only, as the wanted ranges ascend too: one pass over both lists is enough. A
  // wanted range has to lie within a single range of this list, so ranges that touch should have
  // been joined.
  auto mine = m_ranges.begin();
  for (const CodeRange& wanted : other.m_ranges) {
    while (mine != m_ranges.end() && mine->End() <= wanted.first) ++mine;
    if (mine == m_ranges.end() || wanted.first < mine->first || wanted.End() > mine->End()) return false;
  }
  return true;
}

bool CoverageRanges::CoversText(StringRef utf8) const {
  if (utf8.empty()) return true;
  // In a long text characters repeat; as ranges, each is looked up once.
  if (utf8.size() > kShortText) {
    const CoverageRanges wanted = FromText(utf8);
    return wanted.empty() || Contains(wanted);
  }
  if (empty()) return false;
  while (!utf8.empty()) {
    uint32_t c;
    if (utf8.PopFrontCodePoint(&c) == 0) break;
    if (!CoversCodePoint(c)) return false;
  }
  return true;
}

bool CoverageRanges::CoversCodePoint(uint32_t code_point) const noexcept {
  return !empty() && (NeedsNoGlyph(code_point) || Holds(code_point));
}

bool CoverageRanges::Holds(uint32_t code_point) const noexcept {
  // Finds the first range that starts behind the code point; only the one before it is then
  // checked. For {0x41, 26}, 0x5A is 25 behind the start and held, 0x5B is 26 behind it and not.
  auto after = std::ranges::upper_bound(m_ranges, code_point, {}, &CodeRange::first);
  return after != m_ranges.begin() && code_point - std::prev(after)->first < std::prev(after)->count;
}

}  // namespace qox::FontSupport
