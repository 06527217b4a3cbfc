#include "editor/formats/TextKinds.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <string>

#include "base/text/Unicode.h"

namespace qox::PDF::Editor {
namespace {

bool IsBlank(char16_t c) { return u_isUWhiteSpace(c) || (c >= 0x2000 && c <= 0x200D); }
bool IsLetterOrDigit(char16_t c) { return u_isalpha(c) || u_isdigit(c); }

std::u16string_view SkipBlanks(std::u16string_view text) {
  text.remove_prefix(static_cast<size_t>(std::ranges::find_if_not(text, IsBlank) - text.begin()));
  return text;
}

std::u16string ToRoman(int number) {
  constexpr std::pair<int, std::u16string_view> kSigns[] = {{50, u"l"}, {40, u"xl"}, {10, u"x"}, {9, u"ix"},
                                                            {5, u"v"},  {4, u"iv"},  {1, u"i"}};
  std::u16string text;
  for (const auto& [value, sign] : kSigns)
    for (; number >= value; number -= value) text += sign;
  return text;
}

}  // namespace

bool HasListLabel(std::u16string_view text) {
  constexpr size_t kLongest = 4;
  for (bool has_label = false;; has_label = true) {
    if (has_label && !text.empty() && IsBlank(text[0])) return !SkipBlanks(text).empty();
    text = SkipBlanks(text);
    if (text.starts_with(u'(')) text.remove_prefix(1);
    const auto end = std::ranges::find_if_not(text, IsLetterOrDigit);
    const std::u16string_view label = text.substr(0, static_cast<size_t>(end - text.begin()));
    const bool is_number = std::ranges::all_of(label, [](char16_t c) { return u_isdigit(c); });
    const bool is_word = std::ranges::all_of(label, [](char16_t c) { return u_isalpha(c); });
    if (label.empty() || label.size() > kLongest || (!is_number && !is_word)) return false;
    if (!is_number && label.size() > 1 && GetRomanNumber(label) == 0) return false;
    if (end == text.end() || (*end != '.' && *end != ')')) return false;
    text.remove_prefix(label.size() + 1);
  }
}

int GetRomanNumber(std::u16string_view text) {
  std::u16string letters;
  for (const char16_t c : text) {
    if (!u_isalpha(c) || letters.size() > 7) break;  // the longest is xxxviii
    letters += static_cast<char16_t>(Uni::LowerCase(c));
  }
  for (int number = 1; number <= 50; ++number)
    if (ToRoman(number) == letters) return number;
  return 0;
}

bool EndsSentence(std::u16string_view text) {
  while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
  if (text.empty() || IsLetterOrDigit(text.back())) return false;
  constexpr std::u16string_view kGoesOn = u"#$&(*+,-<@[{~\u00AD'\u2019\u2032\u00B4";
  return kGoesOn.find(text.back()) == kGoesOn.npos && !text.ends_with(u"...");
}

bool BeginsWithSmallLetter(std::u16string_view text) {
  text = SkipBlanks(text);
  return !text.empty() && u_isalpha(text[0]) && Uni::UpperCase(text[0]) != text[0];
}

}  // namespace qox::PDF::Editor
