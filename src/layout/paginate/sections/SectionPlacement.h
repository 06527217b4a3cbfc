// Sections on a page, one below the other or beside it, each in its columns.
#pragma once

#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

// Where the next page goes on.
struct BodyStart {
  const Section* section = nullptr;  // null behind the last one
  RestPtr rest = nullptr;
  std::vector<WaitingNote> notes{};  // that didn't fit on the page before

  bool IsDone() const { return !section && notes.empty(); }
};

struct PlacedSections {
  BodyStart next;
  Unit height;
  bool must_share_notes;  // several columns or sections have some, which have to stand below all of them
};
PlacedSections PlaceSections(PaginationRun& run, const BodyStart& start, Area room);

}  // namespace qox::Layout
