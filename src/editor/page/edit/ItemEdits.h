// Changes of items. Nothing is written before the session commits. All of them are errors on a damaged page, which must
// not be written anew.
#pragma once

#include "editor/page/edit/Selection.h"

namespace qox::PDF::Editor {

void Remove(PageItems& page, const Selection& items);
// On the page. Items that are locked stay. Lines keep their widths.
void Transform(PageItems& page, const Selection& items, const Matrix2D& matrix);

struct Paint {
  ColorSpace space = {};  // empty: nothing is painted
  ColorPt color = {};
};
// Of paths and text; what wasn't filled or stroked is from then on.
void SetFill(PageItems& page, const Selection& items, const Paint& paint);
void SetStroke(PageItems& page, const Selection& items, const Paint& paint);
void SetPaintCode(PageItems& page, const Selection& items, PaintCode code);  // of paths
void SetLineWidth(PageItems& page, const Selection& items, double width);    // of what has a fill or a stroke

}  // namespace qox::PDF::Editor
