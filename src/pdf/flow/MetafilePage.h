// Windows metafiles as forms, with the fonts that the pages of the document have anyway.
#pragma once

#include <vector>

#include "graphics/font/FreeTypeLibrary.h"
#include "pdf/flow/FlowFontCache.h"

namespace qox::PDF {

struct ImportedDrawing {
  SDF::Obj& form;  // its lower left corner is at the origin
  Point size;      // in points
};

// The library opens the fonts: that of a conversion makes its text and its pictures share them.
ImportedDrawing ImportMetafile(SDF::Document& doc, std::vector<uint8_t> file, FlowFontCache& fonts,
                               FT::FreeTypeLibrary& library);

}  // namespace qox::PDF
