// Lists of pages that may also have words: "1-3,7-,even". "4-19odd" has the odd ones of a range, "-" all pages.
#pragma once

#include <cstdint>
#include <set>

#include "base/core/StringRef.h"

namespace qox::PDF {

// Numbers from 1 on. Those that have no page choose none; ranges that begin with 0 are an error.
std::set<uint32_t> FindChosenPages(StringRef list, uint32_t page_count);

}  // namespace qox::PDF
