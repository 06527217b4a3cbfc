/*
 * Writes text out as UTF-8, with its case changed first and then single characters replaced by the
 * texts of a table. The table comes from a preference file or from the built-in list for plain
 * text. Since the case comes first, keys are compared with the changed characters, and the
 * replacements go in as they are. Title case carries is_in_word from one call to the next, so the
 * pieces of a text have to come in their order.
 */
#include "editor/formats/CharacterMap.h"

#include <unicode/uchar.h>

#include <algorithm>

#include "base/core/Ascii.h"
#include "base/text/UString.h"
#include "base/text/Unicode.h"
#include "editor/EditError.h"
#include "editor/formats/Preferences.h"

namespace qox::PDF::Editor {
namespace {

constexpr std::u32string_view kSmallWords[] = {U"the", U"of", U"and", U"for", U"in", U"or"};
// Hyphens and apostrophes aren't here, so "WELL-KNOWN" is one word and becomes "Well-known".
constexpr std::u32string_view kWordEnds = U" .!?:;,&/";

// Digits and signs equal their own upper case, so the test for a letter has to come with it.
// Letters without case pass both this test and the next.
bool IsUpperCase(char32_t c) { return u_isalpha(static_cast<UChar32>(c)) && Uni::UpperCase(c) == c; }
bool IsLowerCase(char32_t c) { return u_isalpha(static_cast<UChar32>(c)) && Uni::LowerCase(c) == c; }

// The character that a key names. False for a key that names none, as those of other settings do.
bool ReadKey(StringRef key, char32_t& character) {
  const char kind = key.Front();
  // A quote with nothing behind it goes on to the bases, finds none and names no character.
  if (kind == '\'' && key.size() > 1)
    return key.TakeFront(1), key.PopFrontCodePoint(reinterpret_cast<uint32_t*>(&character));
  // The first digit of an octal key is part of its number, so only "d" and "x" are taken off
  // below.
  const int base = kind == 'd' ? 10 : kind == 'x' ? 16 : IsDigit(kind) ? 8 : 0;
  if (base == 0) return false;
  if (base != 8) key.TakeFront(1);
  character = 0;
  for (const char c : key) {
    const int digit = HexDigit(c);
    // The limit is tested before each multiplication, so the value stays below 0x1100000 and can't
    // overflow. A key such as "default" ends here: its "e" is 14, too large for base 10.
    if (digit < 0 || digit >= base || character > 0x10FFFF) return false;
    character = character * static_cast<char32_t>(base) + static_cast<char32_t>(digit);
  }
  return !key.empty() && character <= 0x10FFFF;
}

}  // namespace

std::string ToUtf8(std::u32string_view text) {
  return Uni::FromUTF32(reinterpret_cast<const uint32_t*>(text.data()), text.size(), false);
}

CharacterMap::CharacterMap(const Preferences& preferences) {
  for (const auto& [key, text] : preferences.GetSection("CHAR MAP")) {
    char32_t character = 0;
    // Keys are compared by character and not by spelling: xFB01 and d64257 in one section are
    // duplicates.
    if (ReadKey(key, character) && !m_texts.emplace(character, text).second)
      FailEdit(EditCode::parsing, "Duplicate definition in [CHAR MAP] of char %o (octal) - \"%s\"",
               static_cast<unsigned>(character), text.c_str());
  }
}

CharacterMap CharacterMap::ToPlainText() {
  CharacterMap map;
  constexpr std::pair<std::u32string_view, const char*> kTexts[] = {
      {U"ﬀ", "ff"}, {U"ﬁ", "fi"}, {U"ﬂ", "fl"}, {U"ﬃ", "ffi"}, {U"ﬄ", "ffl"},  {U"ﬅ", "ft"},         {U"ﬆ", "st"},
      {U"Œ", "OE"}, {U"œ", "oe"}, {U"Ǣ", "AE"}, {U"ǣ", "ae"},  {U"‘’ʻʼ", "'"}, {U"“”❝❞〝〞″", "\""},
  };
  // Each character of the left text is a key of its own: all four single quotes become "'".
  for (const auto& [characters, text] : kTexts)
    for (const char32_t character : characters) map.m_texts.emplace(character, text);
  return map;
}

std::string CharacterMap::Map(StringRef text) {
  std::u32string characters = UString(text).ConvertToUtf32();
  if (letter_case == LetterCase::title) characters = ToTitleCase(std::move(characters));
  for (char32_t& c : characters) {
    if (letter_case == LetterCase::upper) c = Uni::UpperCase(c);
    if (letter_case == LetterCase::lower) c = Uni::LowerCase(c);
  }
  std::string result;
  for (const char32_t c : characters) {
    const auto found = m_texts.find(c);
    result += found == m_texts.end() ? ToUtf8({&c, 1}) : found->second;
  }
  return result;
}

// Text whose first word has small letters behind a capital has its case already.
std::u32string CharacterMap::ToTitleCase(std::u32string text) {
  // It stays npos while the text goes on with a word of the piece before, whose beginning can't be
  // changed any more.
  size_t word = text.npos;  // where the last one began
  bool is_first = true;
  const auto end_word = [&](size_t end) {
    is_in_word = false;
    if (word == text.npos) return;
    std::u32string letters = text.substr(word, end - word);
    // The letters behind the first are small already, so this is enough to compare with the small
    // words. "THE LORD OF THE RINGS" becomes "The Lord of the Rings": the first "The" keeps its
    // capital through is_first.
    letters[0] = Uni::LowerCase(letters[0]);
    if (!is_first && std::ranges::count(kSmallWords, letters)) text[word] = letters[0];
    is_first = false;
    word = text.npos;
  };
  for (size_t i = 0; i < text.size(); ++i) {
    if (is_in_word) {
      if (kWordEnds.find(text[i]) != kWordEnds.npos)
        end_word(i);
      else
        text[i] = Uni::LowerCase(text[i]);
    } else if (u_isalpha(static_cast<UChar32>(text[i]))) {
      // This is tested where each word begins, and what was changed before stays: "hello World"
      // returns as "Hello World".
      if (IsUpperCase(text[i]) && i + 1 < text.size() && IsLowerCase(text[i + 1])) return text;
      text[i] = Uni::UpperCase(text[i]);
      word = i;
      is_in_word = true;
    }
  }
  if (is_in_word) {
    // The end of the piece needn't be the end of the word. end_word clears the flag, so it is set
    // again for the next call.
    end_word(text.size());
    is_in_word = true;
  }
  return text;
}

}  // namespace qox::PDF::Editor
