/*
 * Makes two texts in one walk over a page's units: `shown` for results and `searched` for
 * comparing. A hit in `searched` gets back to the page through `places` and then `shown_from`, so
 * each of these lists must grow together with its text. Patterns have to go through ToComparable
 * as well, or they wouldn't match.
 */
#include "text/search/SearchText.h"

#include "base/text/Unicode.h"

namespace qox::PDF::Text {
namespace {

// A line feed stands for a blank, unless it divides a word, or begins or ends the text.
bool IsBetweenWords(std::u16string_view text, size_t line_feed) {
  // At 0, line_feed - 1 would wrap around and search the whole text.
  const size_t before = line_feed ? text.find_last_not_of(u' ', line_feed - 1) : text.npos;
  const size_t after = text.find_first_not_of(u' ', line_feed + 1);
  return before != text.npos && after != text.npos && !IsHyphen(text[before]) && !IsHyphen(text[after]);
}

}  // namespace

bool IsSeparator(char16_t u) noexcept {
  const bool is_ascii =
      u == '\n' || (u >= ' ' && u <= '/') || (u >= ':' && u <= '@') || (u >= '[' && u <= '`') || (u >= '{' && u <= '~');
  const bool is_typographic = (u >= 0x2010 && u <= 0x2027) || (u >= 0x2030 && u <= 0x205E);  // dashes, dots, quotes
  return is_ascii || is_typographic || u == 0xA0 || u == 0xAB || u == 0xBB;
}

char16_t ToComparable(char16_t unit, bool match_case) noexcept {
  if (unit == 0x2019) return '\'';
  if (unit == 0x201C || unit == 0x201D) return '"';
  if (match_case) return unit;
  if (unit < 0x80) return unit >= 'A' && unit <= 'Z' ? unit | 0x20 : unit;
  return static_cast<char16_t>(Uni::SimpleCaseFold(unit));
}

void SearchText::Show(char16_t unit, size_t from) {
  shown.push_back(unit);
  shown_from.push_back(static_cast<uint32_t>(from));
}

SearchText::SearchText(std::shared_ptr<const LogicalText> text, uint32_t mode, bool keep_hyphens)
    : page(std::move(text)) {
  const std::u16string& units = page->GetUnits();
  const bool is_raw = mode & e_raw_text;
  const bool match_case = mode & (e_match_case | e_expression);  // expressions see to it themselves
  for (size_t i = 0; i < units.size(); ++i) {
    char16_t unit = units[i];
    const char16_t next = i + 1 < units.size() ? units[i + 1] : u'\0';
    if (!is_raw && unit == '\n') {
      if (!IsBetweenWords(units, i)) continue;
      unit = ' ';
    } else if (!is_raw && unit == ' ') {
      if (next == ' ' || next == '\n') continue;
    } else if (!keep_hyphens && IsHyphen(unit)) {
      // With "ab-\ncd", `searched` becomes "abcd" with e_at_line_end at place 2, `shown` becomes
      // "ab-cd", and `places` holds 0, 1, 3, 4. The line feed is dropped, as a hyphen stands
      // before it.
      searched.hyphens.back() |= next == '\n' ? e_at_line_end : e_in_line;
      Show(unit, i);
      continue;
    }
    // Comes before Show, while the size of `shown` is still the index of this unit.
    places.push_back(static_cast<uint32_t>(shown.size()));
    searched.Add(ToComparable(unit, match_case));
    Show(unit, i);
  }
}

}  // namespace qox::PDF::Text
