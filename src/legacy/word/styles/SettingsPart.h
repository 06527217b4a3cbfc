// The settings of an old Word file, from its document properties.
#pragma once

#include "io/schema/Tree.h"
#include "legacy/word/file/OldWordFile.h"

namespace qox::Legacy {

XML::Tree MakeSettings(const OldWordFile& file, bool has_background);

}  // namespace qox::Legacy
