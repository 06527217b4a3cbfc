// The text of a page with the place of each letter, for a viewer to select and search.
//
//   text  {"p": 0, "dest": PATH, "textExtOptions": {"noDupRemove", "punctBreak", "removeHiddenText", "noInvisibleText",
//          "extractUsingZorder"}}, each true or false
//
//   {"str": "The text", "quads": eight numbers a unit of it, "offsets": where each begins in the page's content,
//    "struct": lines; then of each: words, how many numbers it has, the box (x1 y1 x2 y2), and of each word: glyphs,
//              first unit, units, left, right}
//
// Lines that don't run from left to right have their words below 0, and eight numbers in place of each box and of left
// and right. Places are in points from the upper left corner of the page as it is seen.
#pragma once

#include "convert/context/base/Operation.h"

namespace qox::PDF {

JSONValue WritePageText(const OperationInput& input);

}  // namespace qox::PDF
