// Fonts from files in memory.
#pragma once

#include <span>

#include "pdf/font/Font.h"

namespace qox::PDF {

// Does what Font::CreateTrueTypeFont does with a file on the disk.
Font CreateTrueTypeFont(SDF::Document& doc, std::span<const unsigned char> file, bool embed, bool subset);

}  // namespace qox::PDF
