// Turns rows of inks into colours for screens through a grid of colours that were computed before.
#pragma once

#include <cstddef>
#include <cstdint>

namespace qox::CMS {

// The grid is that of BuiltinInkGrid. Both buffers may be the same.
void ConvertInks(const uint16_t* grid, const uint8_t* cmyk, size_t pixels, uint8_t* rgb) noexcept;

}  // namespace qox::CMS
