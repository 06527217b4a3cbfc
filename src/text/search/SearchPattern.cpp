#include "text/search/SearchPattern.h"

#include <algorithm>

#include "base/text/PresentationForms.h"

namespace qox::PDF::Text {
namespace {

// With plain quotes, and one blank in place of several.
std::u16string Normalize(std::u16string_view pattern) {
  std::u16string result;
  for (const char16_t unit : pattern) {
    if (unit != ' ' || result.empty() || result.back() != ' ') result.push_back(ToComparable(unit, true));
  }
  return result;
}

}  // namespace

SearchPattern::SearchPattern(std::u16string_view pattern, uint32_t mode) : m_mode(mode) {
  if (mode & e_expression) {
    m_expression.emplace(Normalize(pattern), !(mode & e_match_case));
    m_keeps_hyphens = true;
    return;
  }
  const std::u16string words = Normalize(Uni::DecomposeString(pattern).View().View());
  m_keeps_hyphens = (mode & e_raw_text) || std::all_of(words.begin(), words.end(), IsHyphen);
  for (const char16_t unit : words) {
    if (!m_keeps_hyphens && IsHyphen(unit)) {
      m_words.hyphens.back() = e_in_line;
      m_has_hyphens = true;
    } else {
      m_words.Add(ToComparable(unit, mode & e_match_case));
    }
  }
}

// A pattern without hyphens fits a word that is divided at the end of a line, but not "e-mail" for "email". One with
// hyphens wants them where it has them, and nowhere else.
bool SearchPattern::FitsHyphens(const SearchText& text, size_t begin) const {
  const size_t length = m_words.units.size();
  for (size_t i = 0; i <= length; ++i) {
    const uint8_t hyphen = text.searched.hyphens[begin + i];
    const bool is_inside = i > 0 && i < length;
    if (m_words.hyphens[i] ? !hyphen : is_inside && (m_has_hyphens ? hyphen != 0 : (hyphen & e_in_line) != 0))
      return false;
  }
  return true;
}

bool SearchPattern::IsWhole(const SearchText& text, size_t begin, size_t end) const {
  const std::u16string& units = text.searched.units;
  const auto is_edge = [&](size_t place) {
    return place == 0 || place == units.size() || text.searched.hyphens[place] || IsSeparator(units[place - 1]) ||
           IsSeparator(units[place]);
  };
  return is_edge(begin) && is_edge(end);
}

// The hyphens at its edges belong to it when the pattern has them, too.
Hit SearchPattern::ToHit(const SearchText& text, size_t begin, size_t end) const {
  Hit hit{text.places[begin], text.places[end - 1] + 1};
  if (m_words.hyphens.front()) hit.begin = begin ? text.places[begin - 1] + 1 : 0;
  if (m_words.hyphens.back())
    hit.end = end < text.places.size() ? text.places[end] : static_cast<uint32_t>(text.shown.size());
  return hit;
}

void SearchPattern::FindAll(const SearchText& text, const std::atomic<bool>& is_cancelled,
                            std::vector<Hit>& hits) const {
  const auto take = [&](size_t begin, size_t end) {
    if (!(m_mode & e_whole_words) || IsWhole(text, begin, end)) hits.push_back(ToHit(text, begin, end));
    return !is_cancelled;
  };
  if (m_expression) return m_expression->FindAll(text.searched.units, take);
  const std::u16string_view units = text.searched.units;
  const size_t length = m_words.units.size();
  for (size_t at = units.find(m_words.units); at != units.npos;) {
    const size_t known = hits.size();
    if (FitsHyphens(text, at) && !take(at, at + length)) return;
    const bool is_hit = hits.size() > known;  // what is none may overlap one
    at = units.find(m_words.units, at + (is_hit ? length : 1));
  }
}

}  // namespace qox::PDF::Text
