/*
 * Searches a range of pages in either direction and gives one hit for each call of Run. The text
 * of the current page, its searched form and its hits are made when they are needed; ForgetPage
 * drops all three, ForgetHits only the last two. m_position counts units of the page's text and
 * not hits, so a search goes on from the same place after the pattern has changed. Begin has to
 * succeed before Run.
 */
#include "text/search/TextSearch.h"

#include <algorithm>
#include <utility>

#include "base/core/Exception.h"

namespace qox::PDF::Text {

bool TextSearch::Begin(const PDFDoc& doc, const UString& pattern, uint32_t mode, int32_t first_page,
                       int32_t last_page) {
  // Stays false when Begin fails, so that Run raises an error. In a document of 10 pages, 0 and 0
  // mean pages 1 to 10, while 3 and 12 are refused.
  m_has_begun = false;
  m_is_pattern_empty = pattern.Empty();
  const auto count = static_cast<int32_t>(doc.GetPageCount());
  const int32_t first = std::max(first_page, 1), last = last_page < 1 ? count : last_page;
  if (pattern.Empty() || first > last || last > count) return false;
  m_doc = doc;
  m_at.reset();
  m_pattern_text = pattern.Body();
  m_mode = mode;
  m_first = first;
  m_last = last;
  m_page = m_origin = mode & e_backward ? last : first;
  ForgetPage();
  m_has_begun = MakePattern();
  return m_has_begun;
}

bool TextSearch::MakePattern() {
  // The hits belong to the former pattern. The text of the page and m_position stay. If the new
  // pattern can't be made, m_pattern is left empty, which Run reports.
  ForgetHits();
  m_pattern.reset();
  try {
    m_pattern.emplace(m_pattern_text, m_mode);
  } catch (const std::runtime_error&) {
  }
  return m_pattern.has_value();
}

bool TextSearch::SetPattern(const UString& pattern) {
  if (pattern.Empty()) return false;
  m_pattern_text = pattern.Body();
  return MakePattern();
}

// The next hit in the other direction is never the last one again.
void TextSearch::SetMode(uint32_t mode) {
  const uint32_t changed = m_mode ^ mode;
  m_mode = mode;
  if (!m_pattern_text.empty()) MakePattern();
  if (!(changed & e_backward)) return;
  // Here the page is through, so it is taken anew, from the end where the new direction starts.
  if (!IsInRange() || m_is_end_reported) {
    m_page = std::max(m_first, std::min(m_page, m_last));
    ForgetPage();
  } else if (mode & e_backward) {
    // After a forward hit on units 5 to 8, m_position is 9. At 8 that hit no longer ends before
    // it, so the search backward passes it over. The test for 0 keeps the unsigned value from
    // wrapping.
    m_position -= m_position > 0;
  } else {
    ++m_position;
  }
}

void TextSearch::SetRightToLeftLanguage(bool right_to_left) {
  // The order of the units depends on this setting, so a text that has been read is of no more
  // use.
  if (m_extractor.right_to_left != right_to_left) ForgetPage();
  m_extractor.right_to_left = right_to_left;
}

int32_t TextSearch::GetCurrentPage() const noexcept {
  if (!m_has_begun) return -1;
  return IsInRange() ? m_page : 0;
}

void TextSearch::SetCurrentPage(int32_t page) {
  if (page < m_first || page > m_last) return;
  // A round that wraps around now ends at this page.
  m_page = m_origin = page;
  ForgetPage();
}

void TextSearch::ForgetPage() noexcept {
  m_text.reset();
  m_is_end_reported = m_is_round_over = false;
  ForgetHits();
}

void TextSearch::ForgetHits() noexcept {
  m_searched.reset();
  m_hits.clear();
  m_failure = nullptr;
}

void TextSearch::MoveToNextPage() {
  m_page += m_mode & e_backward ? -1 : 1;
  if (wraps_around && !IsInRange()) m_page = m_page < m_first ? m_last : m_first;
  ForgetPage();
  // Set after ForgetPage, which clears it. With pages 2 to 4 and a start at 3, the order is 3, 4,
  // 2, and then 3 again with the flag set.
  m_is_round_over = wraps_around && m_page == m_origin;
}

// A step from the page before is quicker than a way through the tree.
Page TextSearch::FindPage() {
  if (m_at && !m_at->AtEnd() && m_at->GetPageNumber() + 1 == static_cast<uint32_t>(m_page)) {
    ++*m_at;
  } else {
    m_at.emplace(m_doc->GetPageIterator(m_page));
  }
  return m_at->AtEnd() ? Page() : m_at->Current();
}

void TextSearch::ReadPage() {
  m_extractor.Begin(FindPage(), nullptr, m_mode & e_in_content_order, &m_is_cancelled);
  // m_text stays empty, so the next Run reads this page again.
  if (m_is_cancelled) return;
  m_text = std::make_shared<LogicalText>(m_extractor.ShareText(), m_extractor.right_to_left);
  m_position = m_mode & e_backward ? static_cast<uint32_t>(m_text->GetUnits().size()) : 0;
}

// An expression that takes too long keeps the hits that it had until then.
void TextSearch::FindHits() {
  m_searched.emplace(m_text, m_mode, m_pattern->KeepsHyphens());
  try {
    m_pattern->FindAll(*m_searched, m_is_cancelled, m_hits);
  } catch (const std::runtime_error&) {
    m_failure = std::current_exception();
  }
  // Run looks only at m_searched to see whether the hits are there, so an unfinished list must not
  // stay.
  if (m_is_cancelled) ForgetHits();
}

const Hit* TextSearch::NextHit() {
  const std::vector<uint32_t>& from = m_searched->shown_from;
  if (m_mode & e_backward) {
    // The hits are in order, so a binary search finds the last one that ends before m_position,
    // which then moves to its beginning.
    const auto next = std::partition_point(m_hits.begin(), m_hits.end(),
                                           [&](const Hit& hit) { return from[hit.end - 1] < m_position; });
    if (next == m_hits.begin()) return nullptr;
    m_position = from[next[-1].begin];
    return &next[-1];
  }
  const auto next =
      std::partition_point(m_hits.begin(), m_hits.end(), [&](const Hit& hit) { return from[hit.begin] < m_position; });
  if (next == m_hits.end()) return nullptr;
  m_position = from[next->end - 1] + 1;
  return &*next;
}

TextSearch::Result TextSearch::Run(Match& match, Highlights& highlights) {
  m_is_cancelled = false;
  match = {};
  highlights.Clear();
  QOX_REQUIRE(!m_is_pattern_empty, "Search string is empty.");
  QOX_REQUIRE(m_has_begun, "The instance hasn't been initialized yet.");
  QOX_REQUIRE(m_pattern, "No regular expression is available.");
  while (true) {
    // The flag is cleared as it is read, so another Run after `done` begins a new round.
    if (std::exchange(m_is_round_over, false) || !IsInRange()) return Result::done;
    try {
      if (!m_text) ReadPage();
      if (m_text && !m_searched) FindHits();
    } catch (...) {
      // Moves on first, so that the next Run doesn't fail on the same page again.
      MoveToNextPage();
      throw;
    }
    if (m_is_cancelled) return Result::cancelled;
    if (const Hit* hit = NextHit()) {
      Report(*hit, match, highlights);
      return Result::found;
    }
    if (m_failure) {
      // A copy, because MoveToNextPage clears m_failure. The error is raised only after the hits
      // found before it have been given out.
      const std::exception_ptr failure = m_failure;
      MoveToNextPage();
      std::rethrow_exception(failure);
    }
    if ((m_mode & e_stop_at_page_end) && !m_is_end_reported) {
      // Lets the next Run go on to the following page; ForgetPage clears it there.
      m_is_end_reported = true;
      match.page = m_page;
      return Result::page_end;
    }
    MoveToNextPage();
  }
}

void TextSearch::Report(const Hit& hit, Match& match, Highlights& highlights) const {
  const std::u16string_view text = m_searched->shown;
  match.page = m_page;
  match.text.Body() = text.substr(hit.begin, hit.end - hit.begin);
  if (m_mode & e_surroundings) {
    const Hit around = FindSurroundings(*m_searched, hit, reach, m_mode & e_highlights);
    match.surroundings.Body() = text.substr(around.begin, around.end - around.begin);
    match.surroundings.Replace(u'\n', u' ');
    // Both count from the start of the surroundings, and `last` is inclusive: a hit from 26 to 30
    // in surroundings from 20 gives 6 and 9.
    match.first = static_cast<int32_t>(hit.begin - around.begin);
    match.last = static_cast<int32_t>(hit.end - around.begin) - 1;
  }
  if (m_mode & e_highlights) AddHighlights(hit, highlights);
}

void TextSearch::AddHighlights(const Hit& hit, Highlights& highlights) const {
  std::vector<int32_t> positions;
  // Blanks and line feeds may have values below 0 here; Highlights::Add skips them or ends a run
  // at them.
  for (uint32_t i = hit.begin; i < hit.end; ++i) positions.push_back(m_text->GetPosition(m_searched->shown_from[i]));
  highlights.Add(m_page, *m_text, positions);
  highlights.SetPageText(*m_doc, m_page, m_text);
}

}  // namespace qox::PDF::Text
