// The settings of an old Word file, from its document properties.
#pragma once

#include <set>

#include "io/schema/Tree.h"
#include "legacy/word/file/OldWordFile.h"

namespace qox::Legacy {

// With the sessions in which the text was edited
XML::Tree MakeSettings(const OldWordFile& file, bool has_background, const std::set<uint32_t>& sessions);
std::string FormatSession(uint32_t number);

}  // namespace qox::Legacy
