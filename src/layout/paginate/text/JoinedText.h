// The text of a paragraph as one, with the formats of its runs. It never changes, so that all that is placed of a
// paragraph shares it, on whatever pages.
#pragma once

#include <memory>
#include <vector>

#include "layout/elements/Paragraph.h"
#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/core/PlacementContext.h"

namespace qox::Layout {

struct JoinedText {
  struct Span {
    uint32_t end;
    const ResolvedFormat* format;
  };

  // One character of the text stands for it.
  struct Object {
    uint32_t position;
    const Element* element;
  };

  // What a field says that each page has a text of its own for
  struct PageText {
    uint32_t position;
    std::string text;
  };

  std::string own;  // or else that of the only run
  StringRef text;
  std::vector<Span> spans;  // one at least
  std::vector<Object> objects;
  std::vector<PageText> page_texts;
  uint32_t marker_end = 0;                        // of a list item
  std::unique_ptr<const Element> marker_picture;  // one of the objects
  Alignment marker_place = Alignment::begin;
  std::optional<ListLevel::MarkerRoom> marker_room;  // of the tab behind it
  bool right_to_left = false;
  bool sets_letters_apart = false, sets_digits_apart = false;  // never without ideographs
};

// The paragraph and the run must outlive the result. The room is that of a line, for texts that are cut to fit it.
std::shared_ptr<const JoinedText> JoinText(PaginationRun& run, const Paragraph& paragraph, Unit room = kEndless);

// The same text for the page in hand, where it goes on at the position. What stands before it stays as it was.
std::shared_ptr<const JoinedText> JoinRest(PaginationRun& run, const Paragraph& paragraph,
                                           const std::shared_ptr<const JoinedText>& whole, uint32_t position);

}  // namespace qox::Layout
