// Control characters are no text. Those without a meaning here show nothing.
#pragma once

#include "base/core/StringRef.h"

namespace qox::Layout {

enum class Signal : uint8_t { none, tab, line_end, page_end, column_end };

struct Control {
  Signal signal;
  uint32_t length;         // 0: an ordinary character
  bool is_joiner = false;  // that no line ends at
};

// Whether one may begin with this byte.
constexpr bool MayBeControl(char byte) {
  return static_cast<unsigned char>(byte) < ' ' || byte == '\x7F' || byte == '\xEF' || byte == '\xE2';
}

// What the text begins with
Control FindControl(StringRef text);

}  // namespace qox::Layout
