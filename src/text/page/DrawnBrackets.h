// Between letters from right to left, an opening bracket looks like a closing one. Office programs give its glyph the
// character that it stands for, others the one that it looks like. The text of a page has what can be seen.
#pragma once

#include <string>

namespace qox::PDF::Text {

// Changes the brackets of a page whose glyphs have the other ones. Lines end with line feeds; `is_read_backwards` tells
// that the first unit of each is the rightmost.
void SetDrawnBrackets(std::u16string& lines, bool is_read_backwards);

}  // namespace qox::PDF::Text
