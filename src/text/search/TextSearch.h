// Finds words, or what fits a regular expression, on one page after the other. Each call goes on where the last one
// ended.
#pragma once

#include <atomic>
#include <exception>
#include <optional>

#include "pdf/doc/PageIterator.h"
#include "text/search/Highlights.h"
#include "text/search/SearchPattern.h"
#include "text/search/Surroundings.h"

namespace qox::PDF::Text {

class TextSearch {
public:
  enum class Result { done, page_end, found, cancelled };
  struct Match {
    int32_t page = 0;
    UString text;
    UString surroundings;
    int32_t first = 0, last = 0;  // where the text is in them
  };

  Reach reach;                // of the surroundings
  bool wraps_around = false;  // after the last page comes the first one, until the search is back where it began

  // Pages below 1 mean the whole document. False when there is nothing to search for, or nothing to search in.
  bool Begin(const PDFDoc& doc, const UString& pattern, uint32_t mode, int32_t first_page, int32_t last_page);
  // The search goes on from where it is. False for an empty pattern, which changes nothing, and for a wrong expression.
  bool SetPattern(const UString& pattern);
  uint32_t GetMode() const noexcept { return m_mode; }
  void SetMode(uint32_t mode);
  void SetRightToLeftLanguage(bool right_to_left);
  void SetLayers(OCG::Context* layers) noexcept { m_extractor.SetLayers(layers); }

  int32_t GetCurrentPage() const noexcept;  // -1 before the beginning, 0 behind the last page
  void SetCurrentPage(int32_t page);        // nothing happens when it isn't one of those to search

  // After an error it goes on with the next page.
  Result Run(Match& match, Highlights& highlights);
  void Cancel() noexcept { m_is_cancelled = true; }  // by another thread, while it runs

private:
  bool IsInRange() const noexcept { return m_page >= m_first && m_page <= m_last; }
  bool MakePattern();
  void ForgetPage() noexcept;
  void ForgetHits() noexcept;
  void MoveToNextPage();
  Page FindPage();
  void ReadPage();
  void FindHits();
  const Hit* NextHit();
  void Report(const Hit& hit, Match& match, Highlights& highlights) const;
  void AddHighlights(const Hit& hit, Highlights& highlights) const;

  TextExtractor m_extractor;
  std::optional<PDFDoc> m_doc;
  std::optional<PageIterator> m_at;  // the page that was read last
  int32_t m_first = 0, m_last = -1;  // pages to search
  int32_t m_page = 0, m_origin = 0;  // where the search is, and where it began
  uint32_t m_mode = e_match_case | e_whole_words;
  std::u16string m_pattern_text;
  std::optional<SearchPattern> m_pattern;
  bool m_has_begun = false, m_is_pattern_empty = false;
  std::atomic<bool> m_is_cancelled = false;

  std::shared_ptr<const LogicalText> m_text;  // of the page; null until it is needed
  uint32_t m_position = 0;                    // in it: the search goes on from there
  bool m_is_end_reported = false;
  bool m_is_round_over = false;  // of a search that wraps around
  std::optional<SearchText> m_searched;
  std::vector<Hit> m_hits;       // in all of it
  std::exception_ptr m_failure;  // what ended the search for them
};

}  // namespace qox::PDF::Text
