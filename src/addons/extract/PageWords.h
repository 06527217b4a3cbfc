// The words of a page, for programs that look at its picture.
//
//   {"page_words": [{"rect": [left, top, right, bottom], "content": "word", "chars_quad_glyph": [[[x, y], ...], ...]}]}
//
// Places are in points of the page as it is seen, from its upper left corner. There is also a form with bare boxes:
// four doubles a word, the left, lower, right and upper sides as shares of the page, from its lower left corner.
#pragma once

#include <string>
#include <vector>

#include "addons/extract/ExtractionZones.h"

namespace qox::PDF {

struct ExtractedWord {
  Rect box;  // in the page's space
  std::u16string text{};
  std::vector<Quad> quads{};  // a unit of the text
};

// Those in the zones, if there are any. Words that lie there in part lose letters, and may fall into several.
std::vector<ExtractedWord> ReadWords(const Page& page, const ExtractionZones* zones);

std::string DescribeWords(const Page& page, const std::vector<ExtractedWord>& words, bool with_quads);
std::string PackBoxes(const Page& page, const std::vector<ExtractedWord>& words);

}  // namespace qox::PDF
