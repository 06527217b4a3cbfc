// What a program of others finds on pages: tables, form fields, keys and their values, kinds of documents, handwriting.
//
// It is asked twice, each time with a request in JSON. The first answer tells what it wants to see of each page:
// pictures of some size, and words. With the second one these lie there as files:
//
//   page-objects handshake-form REQUEST
//     {"handshakeVersion": 2, "module_dir", "lumosa_version", "handshake_out_path", "pages": [{"pageNumber", ...}]}
//   -> {"handshakeVersion": 2, "pages": [{"pageNumber": 1, "requirements":
//       [{"type": "image", "mandatory": true, "width": 800, "height": 800}, {"type": "words_rect"}]}]}
//   page-objects form REQUEST
//     {..., "output_name", "keep_aspect_ratio", "pages": [{"page_width", "page_height", "page_number",
//       "images": [{"width", "height", "dpi", "buffer_path"}], "word_bboxes_path", "words_path"}]}
//
// Older ones answer {"pages": [{"pageNumber", "imageWidth", "imageHeight"}]} or {"imageSize", "keepAspectRatio"}.
#pragma once

#include <map>
#include <string>

#include "addons/extract/ExtractionZones.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

enum class PageObjectKind : uint8_t { tables, fields, form_keys, any_keys, classes, handwriting };

struct PageObjectOrder {
  PageObjectKind kind;
  uint32_t first = 1, last = 1;  // pages
  const std::map<uint32_t, ExtractionZones>* zones = nullptr;
  OptionsBase* options = nullptr;
};

// What it says of them, in JSON. The error is one line or more: what the program wrote, and what went wrong.
std::string FindPageObjects(const PDFDoc& doc, const PageObjectOrder& order);

}  // namespace qox::PDF
