// What all that place content share while a document becomes pages.
#pragma once

#include <map>
#include <unordered_map>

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

// What is known once all pages are made. A document whose fields show it is made into pages twice.
struct PageTotals {
  uint32_t pages = 0;
  std::unordered_map<uint64_t, uint32_t> of_section;  // by their serials
  std::map<std::string, std::string> of_anchor;       // the numbers of their pages, by their names
};

// How the page in hand is called
struct PageName {
  int32_t number = 1;
  NumberFormat format = NumberFormat::decimal;
  uint64_t section = 0;  // its serial
};

struct PaginationRun {
  PaginationRun(const FlowDocument& source, RunInfo& run_info, const PageTotals& known)
      : document(source), info(run_info), totals(known), fonts(run_info, source.made_for), lists(source) {}

  const FlowDocument& document;
  RunInfo& info;
  const PageTotals& totals;
  PageName page_name;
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
