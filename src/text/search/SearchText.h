// The text of a page as it is searched: one blank between words, also where a line ends, and letters without their
// case. Hyphens are taken out, so that a word which is divided at the end of a line is found, too.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "text/search/LogicalText.h"

namespace qox::PDF::Text {

// How to search. The values are those of QOX_TextSearchBegin.
enum SearchMode : uint32_t {
  e_expression = 1,
  e_match_case = 2,
  e_whole_words = 4,
  e_backward = 8,
  e_stop_at_page_end = 16,
  e_highlights = 32,
  e_surroundings = 64,
  e_raw_text = 128,  // blanks, line feeds and hyphens as the page has them
  e_in_content_order = 256,
};

enum HyphenPlace : uint8_t { e_no_hyphen = 0, e_in_line = 1, e_at_line_end = 2 };

// Letters without hyphens, and where these were: one place before each letter, and one behind the last one.
struct HyphenFreeText {
  std::u16string units;
  std::vector<uint8_t> hyphens = {e_no_hyphen};

  void Add(char16_t unit) {
    units.push_back(unit);
    hyphens.push_back(e_no_hyphen);
  }
};

struct SearchText {
  SearchText(std::shared_ptr<const LogicalText> page, uint32_t mode, bool keep_hyphens);

  std::shared_ptr<const LogicalText> page;
  std::u16string shown;              // as results give it
  std::vector<uint32_t> shown_from;  // a unit of it: where it stands in the page's text
  HyphenFreeText searched;
  std::vector<uint32_t> places;  // a unit of it: where it stands in `shown`

private:
  void Show(char16_t unit, size_t from);
};

bool IsSeparator(char16_t unit) noexcept;  // between words: blanks, line feeds and punctuation
// Letters that count as equal in a search give the same unit: typographic and plain quotes, and without `match_case`
// small letters and capitals, too.
char16_t ToComparable(char16_t unit, bool match_case) noexcept;

}  // namespace qox::PDF::Text
