/*
 * Puts each line of a page's text into logical order and finds its units again by position.
 * m_places leads from a unit back to the page's own arrays, and m_by_position lists units sorted
 * by position, so FindUnits can use a binary search. GetText and AddQuads walk the units that it
 * finds.
 */
#include "text/search/LogicalText.h"

#include <algorithm>

#include "base/text/BIDIwrap.h"
#include "graphics/vector/QuadMerge.h"

namespace qox::PDF::Text {

LogicalText::LogicalText(std::shared_ptr<const PageText> page, bool right_to_left) : m_page(std::move(page)) {
  const std::u16string_view text = m_page->units;
  m_units.reserve(text.size());
  m_places.reserve(text.size());
  for (size_t begin = 0; begin < text.size();) {
    // The last line may lack a line feed: find then gives npos, and the size of the text is taken
    // instead.
    const size_t end = std::min(text.find(u'\n', begin), text.size());
    Append(text.substr(begin, end - begin), begin, right_to_left);
    if (end < text.size()) {
      m_units.push_back(u'\n');
      m_places.push_back(static_cast<uint32_t>(end));
    }
    begin = end + 1;
  }
  for (uint32_t i = 0; i < m_units.size(); ++i) {
    if (GetPosition(i) >= 0) m_by_position.push_back(i);
  }
  const auto is_before = [this](uint32_t a, uint32_t b) { return GetPosition(a) < GetPosition(b); };
  // Stable, so units that share a position stay in the order of the text.
  if (!std::is_sorted(m_by_position.begin(), m_by_position.end(), is_before))
    std::stable_sort(m_by_position.begin(), m_by_position.end(), is_before);
}

void LogicalText::Append(std::u16string_view line, size_t begin, bool right_to_left) {
  if (!right_to_left && ICU::IsLeftToRightOnly(line)) {
    m_units += line;
    for (size_t i = 0; i < line.size(); ++i) m_places.push_back(static_cast<uint32_t>(begin + i));
    return;
  }
  std::vector<uint32_t> places;
  m_units += ICU::VisualToLogical(line, right_to_left, right_to_left, places);
  for (const uint32_t place : places) m_places.push_back(static_cast<uint32_t>(begin + place));
}

Quad LogicalText::GetQuad(size_t unit) const noexcept { return m_page->quads[m_places[unit]]; }

std::vector<uint32_t> LogicalText::FindUnits(int64_t first, int64_t count) const {
  const auto is_before = [this](uint32_t unit, int64_t position) { return GetPosition(unit) < position; };
  const auto begin = std::lower_bound(m_by_position.begin(), m_by_position.end(), first, is_before);
  const auto end = std::lower_bound(begin, m_by_position.end(), first + std::max<int64_t>(count, 0), is_before);
  std::vector<uint32_t> units(begin, end);
  // The range was cut out in the order of positions, which can differ from that of the text.
  std::sort(units.begin(), units.end());
  return units;
}

std::u16string LogicalText::GetText(int64_t first, int64_t count) const {
  std::u16string text;
  for (const uint32_t unit : FindUnits(first, count)) {
    // Units without a position are never found themselves, so one that stands right before a found
    // unit is put in here, except at the start. As `text` isn't empty, a smaller unit came first,
    // and unit - 1 is valid.
    if (!text.empty() && GetPosition(unit - 1) < 0) text.push_back(m_units[unit - 1]);
    text.push_back(m_units[unit]);
  }
  return text;
}

void LogicalText::AddQuads(int64_t first, int64_t count, std::vector<Quad>& quads) const {
  constexpr double kGap = 2.5;  // in widths of the letter
  for (const uint32_t unit : FindUnits(first, count)) {
    const Quad quad = GetQuad(unit);
    if (quad[0] == quad[1]) continue;  // a mark over its letter
    // The limit grows with the letter: for one that is 6 wide, MergeQuads gets 15.
    if (quads.empty() || !MergeQuads(quads.back(), quad, kGap * Length(quad[1] - quad[0]))) quads.push_back(quad);
  }
}

bool LogicalText::HasTextBetween(int32_t position, int32_t other) const {
  const auto [low, high] = std::minmax(position, other);
  // The first unit behind the lower position decides: with text at 4, 7 and 9, there is some
  // between 4 and 9, but none between 4 and 7.
  const auto next = std::upper_bound(m_by_position.begin(), m_by_position.end(), low,
                                     [this](int32_t place, uint32_t unit) { return place < GetPosition(unit); });
  return next != m_by_position.end() && GetPosition(*next) < high;
}

}  // namespace qox::PDF::Text
