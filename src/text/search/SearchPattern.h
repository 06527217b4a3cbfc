// What is looked for: words, or a regular expression.
#pragma once

#include <atomic>
#include <optional>
#include <vector>

#include "base/text/UString.h"
#include "text/search/Expression.h"
#include "text/search/SearchText.h"

namespace qox::PDF::Text {

// A part of SearchText::shown
struct Hit {
  uint32_t begin, end;
};

class SearchPattern {
public:
  // Raises std::runtime_error for an expression that isn't one.
  SearchPattern(std::u16string_view pattern, uint32_t mode);

  bool KeepsHyphens() const noexcept { return m_keeps_hyphens; }
  // Adds the hits in their order. They stay when an expression takes too long, which raises std::runtime_error.
  void FindAll(const SearchText& text, const std::atomic<bool>& is_cancelled, std::vector<Hit>& hits) const;

private:
  bool FitsHyphens(const SearchText& text, size_t begin) const;
  bool IsWhole(const SearchText& text, size_t begin, size_t end) const;
  Hit ToHit(const SearchText& text, size_t begin, size_t end) const;

  uint32_t m_mode;
  std::optional<Expression> m_expression;
  HyphenFreeText m_words;
  bool m_has_hyphens = false, m_keeps_hyphens = false;
};

}  // namespace qox::PDF::Text
