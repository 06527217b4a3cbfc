// Brushes as content can use them. A colour or a pattern paints a shape. A picture is drawn behind the shape as a clip:
// an image, or a form that shows a visual or a gradient which goes on and on.
#pragma once

#include "convert/xps/paths/XpsRun.h"

namespace qox::XPS {

struct XpsPaint {
  double opacity = 1;
  XpsColor color{};             // unless there is
  SDF::Obj* pattern = nullptr;  // this, or
  SDF::Obj* picture = nullptr;  // this
  Matrix2D place{};             // of the picture
  std::string frame{};          // a path that the picture is cut to; empty: it isn't
  SDF::Obj* mask = nullptr;     // how opaque each place is
};

// The opacity of the place counts. Of a brush that isn't there it is 0.
XpsPaint MakePaint(const XpsProperty& brush, const XpsPlace& place, XpsRun& run);

// How opaque a brush makes what it masks: a number for one colour, else a mask.
struct XpsMask {
  double opacity = 1;
  SDF::Obj* mask = nullptr;
};
XpsMask MakeMask(const XpsProperty& brush, const XpsPlace& place, XpsRun& run);

// A mask out of the form that draws it. It counts the light of the form, or else its opacity.
SDF::Obj& MakeMaskObject(XpsOutput& form, bool counts_light);

Matrix2D GetBrushMatrix(const XpsProperty& brush, const XpsPlace& place);  // from the brush's space to the output's
std::string GetBrushKey(const XpsProperty& brush, const char* kind, const Matrix2D& matrix, const XpsPlace& place);

}  // namespace qox::XPS
