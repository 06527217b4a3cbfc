// What callers choose when pages become SVG files. The names of the options stand in QOX_Convert.h.
#pragma once

#include <cstdint>

#include "sdf/objects/Objects.h"

namespace qox::SVG {

struct SvgOptions {
  bool embeds_images = false, embeds_fonts = false;  // else they are files beside the pages
  bool has_fonts = true;                             // else text names those of the reader
  bool has_glyph_fonts = false;                      // of SVG, in place of OpenType
  bool keeps_font_names = false;
  bool places_glyphs = true;         // each where it is on the page; else only the first one of a line
  bool writes_single_texts = false;  // each glyph is a text of its own
  bool is_packed = false;
  bool has_doctype = true;
  bool shows_annots = true;
  bool has_thumbnails = true, has_index = true;
  double thumbnail_size = 400;

  enum Flattening : uint8_t { off, fast, simple };
  Flattening flattening = fast;  // of pages that are hard to show
  uint32_t threshold = 2;        // see FlattenSettings
  uint32_t overprint = 2;        // see PDFRasterizer
  double resolution = 140;       // of what becomes pixels
  double most_pixels = 1e7;
};

// Null: the usual ones. Numbers and words of the wrong kind are an error, switches that are no booleans don't count.
SvgOptions ReadSvgOptions(const SDF::Obj* dictionary);

}  // namespace qox::SVG
