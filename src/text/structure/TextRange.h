// Finds the text again that WriteStructure tells by ranges.
#pragma once

#include "text/page/LineWalk.h"

namespace qox::PDF::Text {

// From the beginning of a stretch of text to the end of one, as the structure has them; anything else finds nothing.
// The words end with the line.
WordView FindWords(const PageText& text, int32_t from, int32_t to);
LineView FindLine(const PageText& text, int32_t from, int32_t to);

// Null without text. The main style is that of most words.
const Style* FindMainStyle(const PageText& text, int32_t from, int32_t to);
const Style* FindFirstStyle(const PageText& text, int32_t from, int32_t to);
const Style* FindLastStyle(const PageText& text, int32_t from, int32_t to);

// Fonts with the same name count as one, whatever subsets they are. Null equals only null, and has no font.
bool HaveSameFont(const Style* a, const Style* b);
bool AreEqual(const Style* a, const Style* b);

}  // namespace qox::PDF::Text
