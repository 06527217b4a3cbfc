// Colours as CSS, HTML and SVG write them: "#F80", "#FF8000", "rgb(255, 128, 0)", "rgba(255, 128, 0, 0.5)" or a name.
#pragma once

#include <cstdint>
#include <optional>

#include "base/core/StringRef.h"

namespace qox {

std::optional<uint32_t> ReadWebColor(StringRef text);  // 0xAARRGGBB
// The colour of a CSS name in any case, opaque; the default when it is none.
uint32_t LookupCSSColorName(StringRef name, uint32_t default_argb);

}  // namespace qox
