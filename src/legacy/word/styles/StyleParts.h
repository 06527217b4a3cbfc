// The parts for styles, lists and settings of an old Word file.
#pragma once

#include "legacy/word/format/FormatSource.h"
#include "legacy/parts/WordNodes.h"

namespace qox::Legacy {

XML::Tree MakeStyles(const FormatSource& source);
XML::Tree MakeNumbering(const FormatSource& source);
XML::Tree MakeSettings(const OldWordFile& file);

}  // namespace qox::Legacy
