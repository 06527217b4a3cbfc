// The way from the content of a page to its text: glyphs, lines, blocks, columns.
#pragma once

#include "text/intake/GlyphIntake.h"
#include "text/page/PageText.h"

namespace qox::PDF::Text {

PageText ReadPageText(const Page& page, const GlyphIntake::Settings& settings);

}  // namespace qox::PDF::Text
