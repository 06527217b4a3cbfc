// Which styles of text look the same.
#pragma once

#include "text/layout/Blocks.h"

namespace qox::PDF::Text {

// Fonts with the same name count as one, whatever subsets they are. Null equals only null, and has no font.
bool HaveSameFont(const Style* a, const Style* b);
bool AreEqual(const Style* a, const Style* b);

}  // namespace qox::PDF::Text
