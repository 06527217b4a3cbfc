// What all that place content share while a document becomes pages.
#pragma once

#include "base/sys/RunInfo.h"
#include "graphics/font/TextShaper.h"
#include "layout/drawing/Drawing.h"
#include "layout/paginate/core/ResolvedStyles.h"
#include "layout/paginate/fonts/FontChooser.h"

namespace qox::Layout {

struct PaginationRun {
  explicit PaginationRun(RunInfo& run_info) : info(run_info), fonts(run_info) {}

  RunInfo& info;
  ResolvedStyles styles;
  FontChooser fonts;
  TextShaper shaper;
  Drawing drawing;  // of the page in hand
};

}  // namespace qox::Layout
