// What a line asks of the elements in it that are no text. In the text of the paragraph, each is one character.
#pragma once

#include "layout/model/LayoutElement.h"
#include "layout/values/Units.h"

namespace qox::Layout {

struct PaginationRun;

struct ObjectSize {
  Unit width = 0;
  Unit ascent = 0, descent = 0;  // above and below the baseline
};

// Objects without a width are marks: they stand between two letters, and nothing there changes by them.
bool IsMark(const Element& element);
ObjectSize MeasureObject(PaginationRun& run, const Element& element);
// On the baseline, at the pen, once the line is accepted.
void DrawObject(PaginationRun& run, const Element& element);

}  // namespace qox::Layout
