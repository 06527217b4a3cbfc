// What a text looks like: the label of a list item, the end of a sentence. Of the characters of a page, no more is
// known.
#pragma once

#include <string_view>

namespace qox::PDF::Editor {

// "(iv) Scope", "1.2. Scope" and "a) Scope" begin with one; a label alone is none.
bool HasListLabel(std::u16string_view text);
// 1 to 50 for a text that begins with that number in Roman letters, else 0: "iv." but not "ivy"
int GetRomanNumber(std::u16string_view text);
bool EndsSentence(std::u16string_view text);
bool BeginsWithSmallLetter(std::u16string_view text);

}  // namespace qox::PDF::Editor
