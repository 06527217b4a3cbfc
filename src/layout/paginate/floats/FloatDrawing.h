// Draws what floats, on a layer of its own.
#pragma once

#include "layout/elements/boxes/FloatingBox.h"
#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

// Both return the height, kEndless when it is more than `most`. `pen` is where the drawing's pen is on the page.
Unit DrawFloat(PaginationRun& run, const FloatingBox& box, Vec pen, Area area, Unit most = kEndless);
Unit MeasureFloat(PaginationRun& run, const FloatingBox& box, Vec pen, Unit width, Unit most = kEndless);

}  // namespace qox::Layout
