// Removes content from a document for good: text, drawings, parts of pictures and notes under rectangles.
//
// What was there is in no byte of the next file: it is written anew, even when an update is asked for. The same words
// in other places stay: on other pages, in the document's information, in scripts and attached files.
#pragma once

#include <span>

#include "base/values/ColorPt.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/font/Font.h"

namespace qox::PDF::Redactor {

struct Redaction {
  int32_t page = 0;       // from 1
  Rect rect;              // its corners in order
  bool negative = false;  // what lies outside goes
  UString text{};         // to write in its place
};

// How the places look afterwards
struct Appearance {
  bool redaction_overlay = true;  // else they stay empty
  ColorPt text_color{0, 0, 0}, redacted_content_color{0.3, 0.3, 0.3};
  ColorPt positive_overlay_color{1, 1, 1}, negative_overlay_color{1, 1, 1};
  bool border = true, use_overlay_text = true;
  Font font{};  // empty: one that has the letters
  double min_font_size = 2, max_font_size = 24;
  int32_t horiz_text_alignment = -1;           // 0 centred, above that right
  int32_t vert_text_alignment = 1;             // 0 centred, below that at the bottom
  bool wrap_overlay_text = false;              // at the largest size, else in one line that fits
  bool show_redacted_content_regions = false;  // on pages with negative redactions
};

// With `extend_negative_mode`, pages without a negative redaction are blanked when there is one elsewhere. With
// `page_coordinates`, rectangles lie on the page as it is displayed. Those on pages that don't exist are ignored.
void Redact(PDFDoc& doc, std::span<const Redaction> redactions, const Appearance& appearance = {},
            bool extend_negative_mode = false, bool page_coordinates = false);

}  // namespace qox::PDF::Redactor
