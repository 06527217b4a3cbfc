// The way from the content of a page to its text: glyphs, lines, blocks, columns.
#pragma once

#include "text/intake/GlyphIntake.h"
#include "text/page/PageText.h"

namespace qox::PDF::Text {

// With recognized zones, text in tables is read cell by cell, and other zones stand in place of their text. `memory` is
// an empty text, whose memory the new one takes.
PageText ReadPageText(const Page& page, const GlyphIntake::Settings& settings, PageText memory,
                      const PageZones* zones = nullptr);

}  // namespace qox::PDF::Text
