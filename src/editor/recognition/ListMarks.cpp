/*
 * Recognises the marks in front of list items. IsListItem cuts the first word from a line and
 * compares it with bullets, then with numbers, letters and Roman numerals. HasColumns builds on it
 * to tell the tab behind such a mark from tabs that separate columns.
 */
#include "editor/recognition/ListMarks.h"

#include <algorithm>

#include "base/text/Unicode.h"

namespace qox::PDF::Editor {
namespace {

// First and last character of each range, both inclusive
constexpr std::pair<char32_t, char32_t> kBullets[] = {
    {'*', '*'},       {'-', '-'},       {0xAD, 0xAD},     {0xB7, 0xB7},     {0x2010, 0x2011}, {0x2013, 0x2014},
    {0x2022, 0x2023}, {0x2027, 0x2027}, {0x203B, 0x203B}, {0x2043, 0x2043}, {0x204C, 0x204D}, {0x2219, 0x2219},
    {0x25A0, 0x25A1}, {0x25AA, 0x25AB}, {0x25B2, 0x25C1}, {0x25C6, 0x25C7}, {0x25C9, 0x25CB}, {0x25CE, 0x25CF},
    {0x25D8, 0x25D8}, {0x25E6, 0x25E6}, {0x25FB, 0x25FC}, {0x2605, 0x2606}, {0x2610, 0x2612}, {0x2619, 0x261E},
    {0x2713, 0x2718}, {0x2721, 0x274B}, {0x274D, 0x2752}, {0x2756, 0x2756}, {0x2761, 0x2767}, {0x27A2, 0x27A4},
    {0x29BF, 0x29BF}, {0x2B50, 0x2B50}, {0x30FB, 0x30FB}, {0xF020, 0xF0FF},  // of symbol fonts
    {0xFE63, 0xFE63}, {0xFF0D, 0xFF0D}};

bool IsBullet(char32_t unit) {
  return std::ranges::any_of(kBullets,
                             [unit](const auto& range) { return unit >= range.first && unit <= range.second; });
}

bool IsDigit(char32_t unit) { return unit >= '0' && unit <= '9'; }

// "7", "1.2.3"
bool IsNumber(std::u32string_view text) {
  constexpr size_t kMostDigits = 2;  // "1999." ends a sentence
  size_t digits = 0;
  for (const char32_t unit : text) {
    // A dot needs a digit before it, so ".5" and "1..2" fail. A dot at the end fails as well,
    // because no digits follow; IsLabel removes it beforehand.
    if (unit == '.' ? digits == 0 : !IsDigit(unit)) return false;
    digits = unit == '.' ? 0 : digits + 1;
    if (digits > kMostDigits) return false;
  }
  return digits > 0;
}

bool IsRoman(std::u32string_view text) {
  constexpr std::u32string_view kOnes[] = {U"", U"i", U"ii", U"iii", U"iv", U"v", U"vi", U"vii", U"viii", U"ix"};
  std::u32string small;
  for (const char32_t unit : text) small += Uni::LowerCase(unit);
  // Splits off the tens: "xiv" has one, and "iv" is among the ones. For "xx" the rest is empty,
  // which the first entry allows. With at most three tens, this reaches 39.
  const size_t tens = std::min(small.find_first_not_of(U'x'), small.size());
  return tens <= 3 && !small.empty() && std::ranges::count(kOnes, std::u32string_view(small).substr(tens)) > 0;
}

// "3.", "12)", "1.2.", "(a)", "[iv]"; in front of a tab also "1.2"
bool IsLabel(std::u32string_view word, bool has_tab) {
  if (!word.empty() && std::u32string_view(U"([{").find(word.front()) != word.npos) word.remove_prefix(1);
  // A single character is never taken for a closing mark, so the word can't become empty here.
  const bool is_closed = word.size() > 1 && std::u32string_view(U".)]}").find(word.back()) != word.npos;
  if (is_closed) word.remove_suffix(1);
  if (!is_closed) return has_tab && IsNumber(word);
  // Letters are told by having two cases; scripts without cases don't count.
  const bool is_letter = word.size() == 1 && Uni::LowerCase(word[0]) != Uni::UpperCase(word[0]);
  return is_letter || IsNumber(word) || IsRoman(word);
}

}  // namespace

bool IsListItem(const TextLine& line) {
  constexpr size_t kLongest = 10;
  std::u32string word;
  const auto read = [&word](auto letter, auto end) {
    // Reads up to one character more than allowed, so that a word which is too long can be told
    // from one that just fits.
    for (; letter != end && !letter->IsBlank() && word.size() <= kLongest; ++letter) word += letter->unit;
    return letter != end && letter->IsTab();
  };
  const bool has_tab = line.runs_from_right ? read(line.letters.rbegin(), line.letters.rend())
                                            : read(line.letters.begin(), line.letters.end());
  // A line that consists of the word alone is no item: nothing follows the mark.
  if (word.empty() || word.size() == line.letters.size() || word.size() > kLongest) return false;
  return (word.size() == 1 && IsBullet(word[0])) || IsLabel(word, has_tab);
}

bool HasColumns(const TextLine& line) {
  const auto tabs = std::ranges::count_if(line.letters, &Letter::IsTab);
  // No tab means no columns, several always mean columns. A single one is looked at closely.
  if (tabs != 1) return tabs > 0;
  const auto blank = std::ranges::find_if(line.letters, &Letter::IsBlank);
  // "1.", a tab and text is an item without columns. In "1. a", a tab and "b", the first blank is
  // a space, so the tab separates columns.
  return !blank->IsTab() || !IsListItem(line);
}

}  // namespace qox::PDF::Editor
