// Fonts from files in memory.
#pragma once

#include <span>

#include "pdf/font/Font.h"

namespace qox::PDF {

// As Font::CreateTrueTypeFont
Font CreateTrueTypeFont(SDF::SDFDoc& doc, std::span<const unsigned char> file, bool embed, bool subset);

}  // namespace qox::PDF
