/*
 * Keeps one record for each page of a document, known or expected, so that a layout can be made
 * before the pages have been read. Known and unread pages come first and the expected ones follow
 * at the end, counted by m_num_expected. SetPage and SetExpectedPages remove that tail, change the
 * list and append it again. An expected record in front means that no page is known yet; the list
 * itself never becomes empty.
 */
#include "viewer/layout/DocShape.h"

#include <algorithm>

#include "pdf/doc/PageIterator.h"

namespace qox::View {

namespace {

// Boxes of damaged files reach any size. No page is so large, and the sum of all still counts single points.
constexpr double kFarthest = 1e7;

// The clamp alone would let a NaN through.
double Limited(double position) { return std::isnan(position) ? 0 : std::clamp(position, -kFarthest, kFarthest); }

}  // namespace

PageRecord PageRecord::Read(const PDF::Page& page, uint32_t number, PDF::PageBox box) {
  Rect rect = page.GetBox(box);
  rect.Normalize();
  rect = {Limited(rect.x1), Limited(rect.y1), Limited(rect.x2), Limited(rect.y2)};
  // Tested after limiting, because a box that lies wholly beyond the limit has just collapsed to
  // no size, and ToPixels divides by width and height.
  if (rect.x2 - rect.x1 < 1 || rect.y2 - rect.y1 < 1) rect.Inflate(1, 1);
  return {number, e_page, static_cast<int>(page.GetRotation()), rect};
}

void DocShape::Clear() {
  // This placeholder isn't counted in m_num_expected.
  m_records.assign(1, {0, PageRecord::e_expected, 0, {0, 0, 612, 792}});
  m_num_expected = 0;
  m_longest = m_longest_short = 0;
}

void DocShape::Read(const PDF::PDFDoc& doc, PDF::PageBox box) {
  Clear();
  m_box = box;
  for (PDF::PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page)
    SetPage(page.Current(), page.GetPageNumber());
}

uint32_t DocShape::NumPages() const noexcept {
  const auto count = static_cast<uint32_t>(m_records.size());
  // With no page known and 5 expected there are 5 records, placeholder included, so the result is
  // 1 and not 0.
  return count > m_num_expected ? count - m_num_expected : 1;
}

void DocShape::Append(uint32_t count, PageRecord::Kind kind) {
  PageRecord page = m_records.back();
  page.kind = kind;
  for (uint32_t i = 0; i < count; ++i) {
    page.number = static_cast<uint32_t>(m_records.size()) + 1;
    m_records.push_back(page);
  }
}

void DocShape::Measure(const PageRecord& page) {
  // Sorting the sides makes the result independent of rotation. The maxima only grow until Clear,
  // even if a page is replaced by a smaller one.
  const auto [shorter, longer] = std::minmax({page.Width(), page.Height()});
  m_longest = std::max(m_longest, longer);
  m_longest_short = std::max(m_longest_short, shorter);
}

void DocShape::DropExpected() {
  // One record has to remain, since Append copies the last one and others read the first.
  const size_t count = std::min<size_t>(m_records.size() - 1, m_num_expected);
  m_records.resize(m_records.size() - count);
  m_num_expected = 0;
}

bool DocShape::SetPage(const PDF::Page& page, uint32_t number) {
  if (!page.IsValid() || number == 0) return false;
  const PageRecord record = PageRecord::Read(page, number, m_box);
  const bool has_pages = m_records[0].kind != PageRecord::e_expected;
  if (has_pages && number <= NumPages()) {
    PageRecord& known = m_records[number - 1];
    const bool is_same = known.LooksLike(record);
    known = record;
    Measure(record);
    return !is_same;
  }

  // Saved first, because DropExpected resets it. With 3 known and 2 expected pages, the arrival of
  // page 6 drops the tail, adds 4 to 6 as unread, overwrites 6 and appends 7 and 8 as expected in
  // its shape.
  const uint32_t num_expected = m_num_expected;
  DropExpected();
  if (!has_pages) m_records.assign(1, {1, PageRecord::e_unread, record.quarter_turns, record.box});
  if (number > m_records.size()) Append(number - static_cast<uint32_t>(m_records.size()), PageRecord::e_unread);
  m_records[number - 1] = record;
  Measure(record);
  SetExpectedPages(num_expected);
  return true;
}

bool DocShape::SetExpectedPages(uint32_t count) {
  if (count == m_num_expected) return false;
  const size_t num_before = m_records.size();
  DropExpected();
  m_num_expected = count;
  const bool has_pages = m_records[0].kind != PageRecord::e_expected;
  // Without known pages the placeholder stands for the first expected one, so a change from 0 to 1
  // adds nothing and returns false.
  Append(has_pages ? count : count - std::min(count, 1u), PageRecord::e_expected);
  return m_records.size() != num_before;
}

void DocShape::MarkAllUnread() {
  for (PageRecord& page : m_records) page.kind = PageRecord::e_unread;
}

bool DocShape::HasUnreadPages() const {
  return std::ranges::any_of(m_records, [](const PageRecord& page) { return page.kind == PageRecord::e_unread; });
}

}  // namespace qox::View
