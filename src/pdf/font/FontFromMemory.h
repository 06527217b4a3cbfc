// Fonts from files in memory.
#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "graphics/font/FontData.h"
#include "pdf/font/Font.h"

namespace qox::PDF {

// Does what Font::CreateTrueTypeFont does with a file on the disk.
Font CreateTrueTypeFont(SDF::Document& doc, std::span<const unsigned char> file, bool embed, bool subset);

// One font of the file, for a subset. Its codes are the glyphs; it has the widths and the texts of those that were added,
// so that a font of 50,000 glyphs costs no more than any other.
Font CreateGrowingFont(SDF::Document& doc, const std::shared_ptr<const FT::FontData>& file, uint32_t index);
// False when the font has it already. The text may be empty where the character map of the file tells it.
bool AddGlyph(const Font& font, uint32_t glyph, std::u16string_view text);

// What such fonts share between documents. Those in use keep it.
void ForgetFontFiles() noexcept;

}  // namespace qox::PDF
