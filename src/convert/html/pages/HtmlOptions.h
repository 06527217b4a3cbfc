// What callers choose when pages become web pages or a book. The names of the options stand in QOX_Convert.h.
#pragma once

#include <cstdint>

#include "base/text/UString.h"
#include "sdf/objects/Objects.h"

namespace qox::HTML {

struct HtmlOptions {
  bool prefers_jpeg = true;  // for what isn't text; else PNG
  int jpeg_quality = -1;     // up to 100; -1: the usual one
  double resolution = 140;
  uint64_t most_pixels = 2'000'000;             // of one picture
  double scale = 1;                             // pixels a point
  bool links_web = false, links_pages = false;  // to places outside of the document, and in it
  bool is_text_simple = false;                  // letters may stand a little beside their places
  UString report;                               // the path of a list of fonts; empty: none
};

// Null: the usual ones. Those of the wrong kind are an error.
HtmlOptions ReadHtmlOptions(const SDF::Obj* dictionary);

}  // namespace qox::HTML
