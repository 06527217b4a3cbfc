// Macros for the names of pictures: [WIDTH] and [HEIGHT] of what they show, [POSX] and [POSY] from the upper left
// corner of the page.
//
//   [WIDTH mm]     also cm, in and tw, twentieths of a point. Else points
//   [POSX cm 2]    times 2
#pragma once

#include "base/values/Rect.h"
#include "editor/formats/Macros.h"

namespace qox::PDF::Editor {

void AddAreaMacros(Macros& macros, const Rect& area, const Rect& page);

}  // namespace qox::PDF::Editor
