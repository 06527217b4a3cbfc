// The parts for styles, lists and fonts of an old Word file.
#pragma once

#include "legacy/parts/WordNodes.h"
#include "legacy/word/format/FormatSource.h"

namespace qox::Legacy {

XML::Tree MakeStyles(const FormatSource& source);
XML::Tree MakeNumbering(const FormatSource& source);
XML::Tree MakeFonts(const FormatSource& source);

}  // namespace qox::Legacy
