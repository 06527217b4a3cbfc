#include "layout/paginate/floats/FloatDrawing.h"

#include <utility>

#include "layout/elements/Paragraph.h"
#include "layout/paginate/flow/ChildrenPlacement.h"

namespace qox::Layout {
namespace {

// Each one is drawn twice, with all that floats in it, so that the time would double with every level.
bool IsTooDeepToMeasure(const Element& box) {
  constexpr int kMostMeasured = 5;
  int levels = 0;
  for (const Element* outer = &box; outer; outer = outer->Parent()) levels += outer->GetKind() == Kind::floating_box;
  return levels > kMostMeasured;
}

// The line below the last paragraph belongs to the box, unlike the space behind it.
Unit GetLineBelow(const FloatingBox& box) {
  const auto* last = As<Paragraph>(box.Last());
  return last ? last->style->Get<&ResolvedParagraph::border>()[Direction::down].GetRoom() : 0;
}

}  // namespace

// The pen of the layer is at the corner of the page; a box inside of another stays on that one's layer. Text inside
// doesn't care for what floats outside.
Unit DrawFloat(PaginationRun& run, const FloatingBox& box, Vec pen, Area area, Unit most) {
  const bool is_inner = run.is_in_float;
  run.is_in_float = is_inner || !box.is_text;
  const LineNumbers* line_numbers = std::exchange(run.line_numbers, nullptr);
  const size_t layer = run.floats.size();
  if (!is_inner) {
    run.floats.push_back({box.level, box.is_behind_text, run.is_only_seen});
    std::swap(run.drawing, run.floats[layer].drawing);
  }
  Obstacles others;
  std::swap(run.obstacles, others);
  const Vec place{area.x, area.y}, way = is_inner ? place - pen : place;
  if (run.is_only_seen) run.drawing.BeginTag({});
  run.drawing.MoveBy(way);
  const ResultBox content = PlaceChildren(run, box, nullptr, {.origin = place, .width = area.width, .height = most});
  run.drawing.MoveBy(Vec{} - way);
  if (run.is_only_seen) run.drawing.EndTag();
  std::swap(run.obstacles, others);
  if (!is_inner) std::swap(run.drawing, run.floats[layer].drawing);
  run.is_in_float = is_inner;
  run.line_numbers = line_numbers;
  const bool has_room = content.outcome == Outcome::done || most == kEndless;  // a break may end it there, too
  return has_room ? content.height + GetLineBelow(box) : kEndless;
}

Unit MeasureFloat(PaginationRun& run, const FloatingBox& box, Vec pen, Unit width, Unit most) {
  if (IsTooDeepToMeasure(box)) return 0;
  const PageState before = run.Save();
  run.state.note_height = run.state.expected_note_height = 0;  // the next page may have no notes
  const Unit height = DrawFloat(run, box, pen, {.width = width}, most);
  run.TakeBack(before);
  return height;
}

}  // namespace qox::Layout
