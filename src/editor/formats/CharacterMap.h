// What characters become when text is written out, such as the letters of a ligature. A preference file may say it:
//
//   [CHAR MAP]
//   xFB01=fi;                 hexadecimal; d64257 and 175401 are the same character in decimal and octal numbers
//   'a=A;
//   [-- END --]
#pragma once

#include <string>
#include <unordered_map>

#include "base/core/StringRef.h"

namespace qox::PDF::Editor {

class Preferences;

std::string ToUtf8(std::u32string_view text);

enum class LetterCase : uint8_t { as_it_is, upper, lower, title };

class CharacterMap {
public:
  CharacterMap() = default;
  explicit CharacterMap(const Preferences& preferences);
  static CharacterMap ToPlainText();  // without ligatures and typographic quotes

  // The case of words goes on in the next piece of text.
  std::string Map(StringRef text);

  LetterCase letter_case = LetterCase::as_it_is;
  bool is_in_word = false;  // false again where a paragraph begins

private:
  std::u32string ToTitleCase(std::u32string text);

  std::unordered_map<char32_t, std::string> m_texts;
};

}  // namespace qox::PDF::Editor
