// The table styles that presentations name without bringing them along: text with a line for each of their parts.
//
//   {5940675A-B579-460E-94D1-54222C63F5DA}                      the id of a style; its parts follow
//   firstRow fill=dk1/tint20000 top,left=12700:lt1 text=dk1 bold
//   {3B4B98B0-60AC-42C2-AFA5-B58CD77FA1E5} {5940..} tx1>accent1  another one, in which a colour gives way to a second
//
// Lines are as wide as they say in EMU, "none", or as an entry of the theme says: "ref2:accent1". Fills may be such
// entries, too. "dbl" is a double line, "all" stands for all six sides. Texts keep their colours;
// "firstRow:dk1>accent2" changes no more than the fill of one part.
#pragma once

#include "ooxml/slide/tables/SlideTableStyle.h"

namespace qox::Slides {

const SlideTableStyle* FindBuiltinTableStyle(StringRef id);  // null: there is none; ids are in capital letters

}  // namespace qox::Slides
