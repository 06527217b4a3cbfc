// What stands on a page between header and footer: sections one below the other, each in its columns, and their notes.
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

BodyStart PlaceBody(PaginationRun& run, const BodyStart& start, Area room);

}  // namespace qox::Layout
