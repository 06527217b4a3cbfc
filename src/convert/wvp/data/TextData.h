// What a page of a package says, for selection and search.
//
// Words are told by the glyphs that show them, which are counted through all runs of the page: "12:3,40" are 12, 13,
// 14, 15 and 40, and -3 is a letter without a glyph of its own, as the second one of a ligature.
//
//   <TextData><F> (a column) <P> (a paragraph) <L>12:3,40 41:6</L></P></F></TextData>
//
// Older viewers get the text itself, with the places of its words and letters:
//
//   <UnicodeString>The text</UnicodeString>  <Offsets> where each unit begins among the bytes of all shown text
//   <Struct>  lines; then of each: words (below 0: turned), how many numbers follow from there on, the box,
//             and of each word: glyphs, first unit, units, left, right; of a turned one eight numbers in place of two
//   <Quads>   Q, then eight numbers a letter; or for those that stand upright:
//             R, then two corners of a letter; S, then the top and bottom of a row and the sides of each letter
#pragma once

#include <span>
#include <string>

#include "convert/xps/write/XpsPage.h"
#include "text/page/PageText.h"

namespace qox::WVP {

// Both without the declaration
std::string MakeTextData(const PDF::Text::PageText& text, std::span<const XPS::XpsPage::GlyphPlace> glyphs);
std::string MakeOldTextData(const PDF::Text::PageText& text, const Matrix2D& to_page);

}  // namespace qox::WVP
