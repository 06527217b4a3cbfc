// /DA, how the text of text boxes, redactions and fields looks, as a few operators: "0 0 1 rg /Helv 12 Tf".
#pragma once

#include <string>

#include "pdf/annot/Annot.h"

namespace qox::PDF {

struct TextAppearance {
  std::string font;  // its name in the resources, or that of the font itself when they have it; empty: none
  double size = 0;   // 0: none, or as large as fits
  ColorPt color;     // with one component for gray, three for RGB, four for CMYK
  int components = 1;
  double spacing = 0, leading = 0, stretch = 100;  // between letters and lines in points; percent; 0: as usual
  ColorPt line_rgb{};                              // that of outlines, which redactions have for their text
};

// The string and the resources, /DR, may be null. Of a damaged one counts what stands before the damage.
TextAppearance ReadDefaultAppearance(const SDF::Obj* text, SDF::Obj* resources);

}  // namespace qox::PDF
