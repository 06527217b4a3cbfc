// What clicks do to a slide: which shapes come and go.
//
//   time node    holds others; the inner ones are effects, with properties by their numbers: 0x0B 1 the shape comes, 2
//                it goes, 3 and 4 it stays; 0x14 1 on a click, 2 with the effect before, 3 behind it
//   target       0 what: 2 some of its text; 8 number of the shape, 12 and 16 where the text begins and ends
#pragma once

#include "legacy/slides/file/OldSlide.h"

namespace qox::Legacy {

// p:timing, unless nothing moves
void WriteSlideSteps(XML::Tree& tree, const XML::Node& slide, const OldSlide& source);

}  // namespace qox::Legacy
