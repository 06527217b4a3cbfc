// What all that place content share while a document becomes pages.
#pragma once

#include "base/sys/RunInfo.h"
#include "graphics/font/TextShaper.h"
#include "layout/document/FlowDocument.h"
#include "layout/drawing/Drawing.h"
#include "layout/paginate/core/ResolvedStyles.h"
#include "layout/paginate/fonts/FontChooser.h"
#include "layout/paginate/lists/ListMarkers.h"

namespace qox::Layout {

// All that placing content can change. Who places something to see whether it fits takes it back by this, so lists that
// grow are told by their lengths.
struct PageState {
  size_t drawn = 0;      // records of the drawing
  uint32_t page = 1;     // the one in hand
  uint32_t content = 0;  // paragraphs that are placed
};

struct PaginationRun {
  PaginationRun(const FlowDocument& source, RunInfo& run_info)
      : document(source), info(run_info), fonts(run_info, source.made_for), lists(source) {}

  const FlowDocument& document;
  RunInfo& info;
  ResolvedStyles styles;
  FontChooser fonts;
  TextShaper shaper;
  const ListMarkers lists;
  Drawing drawing;  // of the page in hand
  PageState state;

  PageState Save() const {
    PageState saved = state;
    saved.drawn = drawing.GetSize();
    return saved;
  }
  void TakeBack(const PageState& saved) {
    drawing.CutTo(saved.drawn);
    state = saved;
  }
};

}  // namespace qox::Layout
