// What callers choose when a document becomes a package for web viewers. The names of the options stand in
// QOX_Convert.h.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "sdf/objects/Objects.h"

namespace qox::WVP {

struct WvpSettings {
  double resolution = 140;  // of what becomes pixels, and of pictures that have more
  bool draws_blending = true, thickens_lines = false, outlines_turned_text = false, links_addresses = false;
  uint32_t overprint = 2;                  // see PDFRasterizer
  uint32_t most_elements = 2'000'000'000;  // of a page that is no picture; only when compatible
  bool keeps_pictures = false;             // as they are, and hard pages, too
  uint64_t most_pixels = 10'000'000;       // of a picture that is drawn
  bool prefers_jpeg = true;
  int jpeg_quality = -1;  // in per cent; -1: the usual one

  enum Flattening : uint8_t { off, fast, simple, high_quality };  // of pages that are hard to show
  Flattening flattening = high_quality;
  uint32_t threshold = 2;  // see FlattenSettings

  bool has_thumbnails = true;
  bool has_early_thumbnails = false;  // the first pages have theirs in front, when the package is a stream
  double thumbnail_size = 400, large_thumbnail_size = 1500;

  enum Annots : uint8_t { drawn, apart, beside };  // part of the pages, of the package, or a file beside it
  Annots annots = apart;
  bool is_for_print = false;  // of annotations that are drawn

  bool is_compatible = false;           // with viewers that know the first version
  bool is_folder = false;               // each part is a file
  std::string password{};               // empty: the package isn't encrypted
  std::vector<std::string> page_ids{};  // for the viewer, ready for markup
};

// Null: the usual ones. Values of the wrong kind are an error.
WvpSettings ReadWvpSettings(SDF::Obj* options);

}  // namespace qox::WVP
