// What is stamped: a text, a picture or a page, as a form that is drawn on many pages.
#pragma once

#include <vector>

#include "base/values/ColorPt.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/font/Font.h"
#include "pdf/image/Image.h"

namespace qox::PDF {

struct StampForm {
  SDF::Obj* form;
  std::vector<Rect> boxes;  // all that it covers, where it is drawn without a matrix: each line of a text has its own
  double font_size = 0;     // of a text

  Rect GetExtent(const Matrix2D& matrix) const;  // once it is drawn with the matrix
};

struct TextStamp {
  UString text;
  Font font{};         // of any document; empty: one that has the letters
  double size = 0;     // a very long line makes it smaller
  ColorPt color{};     // RGB
  int32_t align = -1;  // of short lines: 0 centred, 1 to the right
};

StampForm MakeStampForm(SDF::Document& doc, const TextStamp& text);
StampForm MakeStampForm(SDF::Document& doc, const Image& image);  // of any document; a sample is a point
StampForm MakeStampForm(PDFDoc& doc, const Page& page);           // of any document

}  // namespace qox::PDF
