// Documents with one sheet of paper to write on.
#pragma once

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// Width and height are in inches, all other lengths in points. Colours have their alpha value in the top byte. All
// raise an error for sizes that are no paper, and when more than a million lines or dots would stand on it.
struct Paper {
  double width, height;
  uint32_t color;
};
struct Pen {
  double width;
  uint32_t color;
};

PDFDoc MakeBlankPaper(const Paper& paper);
PDFDoc MakeGridPaper(const Paper& paper, double spacing, const Pen& pen);
// Each line whose number, from 0, is a multiple of `interval` is as wide as told; with 0 none is.
PDFDoc MakeGraphPaper(const Paper& paper, double spacing, const Pen& pen, double major_width, int32_t interval);

struct RuledPaper {
  double spacing;
  Pen pen;
  double margin;  // in inches, like the next two
  uint32_t left_color, right_color;
  double top, bottom;  // without lines
};
PDFDoc MakeLinedPaper(const Paper& paper, const RuledPaper& rules);
PDFDoc MakeMusicPaper(const Paper& paper, double margin, int32_t staves, double spacing, const Pen& pen);
// The pen has the width of the dots. On isometric paper each second row stands between the dots of the first.
PDFDoc MakeDottedPaper(const Paper& paper, double spacing, const Pen& pen, bool is_isometric);

}  // namespace qox::PDF
