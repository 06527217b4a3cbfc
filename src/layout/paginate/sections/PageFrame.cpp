#include "layout/paginate/sections/PageFrame.h"

#include <algorithm>

#include "layout/paginate/flow/ChildrenPlacement.h"

namespace qox::Layout {
namespace {

struct Placed {
  uint32_t box = 0;
  Unit height = 0;  // with the space behind the last paragraph
};

// What doesn't fit into half of the page is cut off. Nobody reads it page after page in the logical structure.
Placed Place(PaginationRun& run, const Section& section, const Group* content, Vec place) {
  if (!content) return {};
  const PageFormat& page = section.page;
  const uint32_t paragraphs = run.state.content;
  run.drawing.BeginTag({});
  const uint32_t box = run.drawing.Open(place);
  const ResultBox result =
      PlaceChildren(run, *content, nullptr, {.origin = place, .width = page.GetRoom().x, .height = page.height / 2});
  run.drawing.Close();
  run.drawing.EndTag();
  run.state.content = paragraphs;
  return {box, result.outcome == Outcome::waits ? 0 : result.height + result.below};
}

}  // namespace

Area PlaceHeaderAndFooter(PaginationRun& run, const Section& section, bool is_first_page) {
  const PageFormat& page = section.page;
  const bool is_even = run.page_name.number % 2 == 0;
  const Unit left = page.margins[Direction::left];
  const Placed header =
      Place(run, section, section.header.Choose(is_first_page, is_even), {left, page.header_distance});
  const Placed footer = Place(run, section, section.footer.Choose(is_first_page, is_even), {left, 0});
  const Unit footer_top = page.height - page.footer_distance - footer.height;
  if (footer.height) run.drawing.MoveBox(footer.box, {0, footer_top});

  Unit top = page.margins[Direction::up], bottom = page.height - page.margins[Direction::down];
  if (header.height && page.header_moves_body) top = std::max(top, page.header_distance + header.height);
  if (footer.height && page.footer_moves_body) bottom = std::min(bottom, footer_top);
  if (bottom <= top) top = page.margins[Direction::up], bottom = page.height - page.margins[Direction::down];
  return {left, top, page.GetRoom().x, bottom - top};
}

}  // namespace qox::Layout
