// What marks in a text ask for, as new letters have it.
#pragma once

#include "editor/fonts/EditFonts.h"
#include "editor/formats/MarkedText.h"
#include "editor/story/Story.h"

namespace qox::PDF::Editor {

FontWish GetFontWish(const MarkedStyle& style);
// Beside text with this look. Null: it looks the same.
std::shared_ptr<const Dress> GetDress(const MarkedStyle& style, const Look& look);

}  // namespace qox::PDF::Editor
