/*
 * Draws the border, header and footer of a page and works out the area that is left for the body.
 * The margins give the first bounds, kept in run.body_begin and run.body_end, and the heights of
 * header and footer then correct them. The header comes first because its end limits how high the
 * footer may get. Whatever was placed on a trial, or by bounds that changed, is undone with
 * TakeBack and placed again.
 */
#include "layout/paginate/sections/PageFrame.h"

#include <algorithm>

#include "layout/paginate/flow/ChildrenPlacement.h"

namespace qox::Layout {
namespace {

constexpr Unit kLeastBody = 2880;  // that header and footer leave free

// Places a header or footer, and cuts off what doesn't fit into the height. It stays out of the logical structure,
// where nobody wants to read it page after page. Returns its height, with the space behind the last paragraph.
Unit Place(PaginationRun& run, const Section& section, const Group* content, Vec place, Unit height) {
  if (!content) return 0;
  const PageFormat& page = section.page;
  // The counter gets this value back below, so that paragraphs of headers and footers leave the
  // body's count as it was.
  const uint32_t paragraphs = run.state.content;
  run.is_only_seen = true;
  run.drawing.BeginTag({});
  run.drawing.MoveBy(place);
  const ResultBox result =
      PlaceChildren(run, *content, nullptr, {.origin = place, .width = page.GetRoom().x, .height = height});
  run.drawing.MoveBy(Vec{} - place);
  run.drawing.EndTag();
  run.is_only_seen = false;
  run.state.content = paragraphs;
  // Content that can't begin within the height counts as 0, and so moves neither end of the body.
  return result.outcome == Outcome::waits ? 0 : result.height + result.below;
}

void DrawPageBorder(PaginationRun& run, const Section& section, bool is_first_page) {
  const PageBorder& border = section.border;
  const PageFormat& page = section.page;
  if (border.pages == (is_first_page ? PageBorder::Pages::all_but_first : PageBorder::Pages::first)) return;
  const Vec room = page.GetRoom();
  Area box{run.GetLeftMargin(page), page.margins[Direction::up], room.x, room.y};
  if (border.is_at_edge) {  // the distances count inwards
    const auto get = [&](Direction side) { return border.sides[side].GetRoom() + border.sides[side].distance; };
    box = {get(Direction::left), get(Direction::up), page.width - get(Direction::left) - get(Direction::right),
           page.height - get(Direction::up) - get(Direction::down)};
  }
  run.drawing.BeginTag({});
  DrawBorder(border.sides, box, run.drawing);
  run.drawing.EndTag();
}

}  // namespace

Area PlaceHeaderAndFooter(PaginationRun& run, const Section& section, bool is_first_page) {
  const PageFormat& page = section.page;
  const bool is_even = run.page_name.number % 2 == 0;
  DrawPageBorder(run, section, is_first_page);
  run.body_begin = page.margins[Direction::up];
  run.body_end = page.height - page.margins[Direction::down];
  const Unit left = run.GetLeftMargin(page);
  const Unit most = page.height - kLeastBody;
  const auto place_header = [&] {
    return Place(run, section, section.header.Choose(is_first_page, is_even), {left, page.header_distance},
                 most - page.header_distance - page.margins[Direction::down]);
  };
  const PageState before_header = run.Save();
  const Unit header_height = place_header();
  const bool floats_in_header = run.floats.size() > before_header.floats;
  const Unit header_end = std::max(page.margins[Direction::up], page.header_distance + header_height);
  // A footer is placed once more when it is known how high it is.
  const Group* footer = section.footer.Choose(is_first_page, is_even);
  const PageState before = run.Save();
  // Its top depends on its height, so it stands at 0 for now. A high header still leaves it a
  // quarter of the page: with a height of 12000, a footer distance of 100 and a header that ends
  // at 8000, it may take max(1020, 3000) = 3000.
  const Unit footer_height =
      Place(run, section, footer, {left, 0}, std::max(most - page.footer_distance - header_end, page.height / 4));
  run.TakeBack(before);
  Unit footer_top = page.height - page.footer_distance - footer_height;

  Unit top = run.body_begin, bottom = run.body_end;
  if (header_height && page.header_moves_body) top = std::max(top, page.header_distance + header_height);
  if (footer_height && page.footer_moves_body) bottom = std::min(bottom, footer_top);
  // Header and footer together may leave too little. In the example above, with margins of 400,
  // the footer begins at 8900, but the body has to reach 8000 + 2880 = 10880. So bottom and
  // footer_top both go down to there, and the last call cuts the footer to 1020.
  if (bottom < top + kLeastBody && (header_height || footer_height)) {
    if (top + kLeastBody > page.height - page.margins[Direction::down]) top = page.margins[Direction::up];
    bottom = std::max(bottom, std::min(top + kLeastBody, page.height - page.margins[Direction::down]));
    if (page.footer_moves_body) footer_top = std::max(footer_top, bottom);
  }
  const bool is_body_moved = run.body_begin != top || run.body_end != bottom;
  // Both have to be set before header or footer are placed again, as floats in them may be placed
  // by these bounds.
  run.body_begin = top;
  run.body_end = bottom;
  if (is_body_moved && floats_in_header) {  // they may count from there
    run.TakeBack(before_header);
    place_header();
  }
  Place(run, section, footer, {left, footer_top}, page.height - page.footer_distance - footer_top);
  return {left, top, page.GetRoom().x, bottom - top};
}

}  // namespace qox::Layout
