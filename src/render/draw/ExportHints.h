// How a picture of a page is to be written, as the C interface takes it: entries of a dictionary that may be null.
#pragma once

#include <algorithm>
#include <cmath>
#include <optional>

#include "sdf/objects/Lookup.h"

namespace qox::PDF {

// The constructor reads the entries once into plain fields; null, or an object that isn't a
// dictionary, leaves the defaults.
struct ExportHints {
  explicit ExportHints(const SDF::Obj* hints) {
    if (!hints || !hints->IsDict()) return;
    const SDF::Obj* bits = SDF::FindNumber(hints, "BPC");
    is_mono = bits && bits->GetNumber() == 1;
    // One bit a pixel implies grey, so a test of is_gray covers both.
    is_gray = is_mono || SDF::HasName(hints, "ColorSpace", "Gray");
    is_cmyk = SDF::HasName(hints, "ColorSpace", "CMYK");
    is_separated = SDF::HasName(hints, "ColorSpace", "Separation");
    const SDF::Obj* dither = SDF::FindLive(hints, "Dither");
    is_dithered = dither && dither->IsBool() && dither->GetBool();
    // Limited first, then truncated: 5 becomes 10 and 85.7 becomes 85. Without the entry it stays
    // empty.
    if (const SDF::Obj* number = SDF::FindNumber(hints, "Quality"))
      quality = static_cast<int>(std::clamp(number->GetNumber(), 10., 100.));
    // One number gives square tiles. In an array the first number sets both sides and the second
    // replaces the height: [256 128] is 256 wide and 128 high.
    if (const SDF::Obj* number = SDF::FindNumber(hints, "TileSize"))
      tile_width = tile_height = ToPixels(*number);
    else if (const SDF::Obj* sides = SDF::FindArray(hints, "TileSize")) {
      if (sides->Size() > 0 && sides->GetAt(0)->IsNumber()) tile_width = tile_height = ToPixels(*sides->GetAt(0));
      if (sides->Size() > 1 && sides->GetAt(1)->IsNumber()) tile_height = ToPixels(*sides->GetAt(1));
    }
  }

  bool is_gray = false, is_mono = false, is_cmyk = false, is_separated = false;
  bool is_dithered = false;
  std::optional<int> quality;  // of JPEG
  uint32_t tile_width = 0, tile_height = 0;

private:
  static uint32_t ToPixels(const SDF::Obj& number) {
    // The sign is dropped, and the limit keeps large numbers within uint32_t: -300.4 gives 300.
    return static_cast<uint32_t>(std::nearbyint(std::min(std::abs(number.GetNumber()), 1e9)));
  }
};

}  // namespace qox::PDF
