// The sizes of all letters of a package, so that a viewer can mark text.
//
//   <FontInfo><Font name="12.odttf" units_per_em="2048" height="-1900:430"> <c bbox="0:1139">A</c> ...
//   </Font></FontInfo>
//
// The height is how far letters reach above the baseline (below 0) and below it, in units; 1000 of them are usual. A
// letter is told by its code in the font.
#pragma once

#include <string>

#include "convert/xps/write/XpsFonts.h"

namespace qox::WVP {

std::string MakeFontInfo(const XPS::XpsFonts& fonts);  // without the declaration

}  // namespace qox::WVP
