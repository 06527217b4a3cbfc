// Which glyphs a run shows, and which characters they stand for: see GlyphText.h for the entries that say so.
#pragma once

#include <string>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::XPS {

class PackageFont;

// Glyphs that stand for some characters together, mostly one for one. Lengths are hundredths of the font size.
struct GlyphCluster {
  struct Glyph {
    uint32_t glyph;
    double advance;  // below 0: the font's own
    double along, up;
  };
  std::vector<Glyph> glyphs;
  std::u16string text;
};

// Entries that go beyond the text or the font say nothing.
std::vector<GlyphCluster> ReadClusters(StringRef indices, const std::u16string& text, const PackageFont& font);

}  // namespace qox::XPS
