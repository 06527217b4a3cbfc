// The programs that documents were made for differ in how they set text.
#pragma once

#include <cstdint>

namespace qox::Layout {

enum class DocumentKind : uint8_t { plain, text, sheet, slides };

}  // namespace qox::Layout
