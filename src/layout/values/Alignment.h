// Where content stands in more room than it needs, across or down.
#pragma once

#include <cstdint>

namespace qox::Layout {

enum class Alignment : uint8_t { none, begin, middle, end };

}  // namespace qox::Layout
