// Tells texts apart while the content of a page is read again and again.
#pragma once

#include <string>

#include "pdf/content/Element.h"

namespace qox::PDF {

// Equal for texts that show the same codes in the same place and font
std::string GetTextKey(const Element& text);

}  // namespace qox::PDF
