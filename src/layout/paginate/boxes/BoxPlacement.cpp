#include "layout/paginate/boxes/BoxPlacement.h"

#include <algorithm>

#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/flow/ChildrenPlacement.h"

namespace qox::Layout {
namespace {

// The room for the border and what this keeps free. Both lie outside of the width of the box.
Sides<Unit> GetFrame(const Box& box) {
  Sides<Unit> frame;
  for (size_t side = 0; side < 4; ++side) frame.of[side] = box.border.of[side].GetRoom();
  return frame;
}

Unit Place(Alignment alignment, Unit spare) {
  if (alignment <= Alignment::begin) return 0;
  return alignment == Alignment::middle ? spare / 2 : spare;
}

const LinkedBoxes& GetLinkedBoxes(PaginationRun& run, const Box& box) {
  const ContentNode* root = &box;
  while (root->Parent()) root = root->Parent();
  const auto [boxes, is_new] = run.linked_boxes.try_emplace(root);
  for (const Element* element = is_new ? root->First() : nullptr; element; element = NextInTree(*element, *root))
    if (const Box* found = As<Box>(element); found && found->link.text)
      boxes->second.emplace(std::pair(found->link.text, found->link.part), found);
  return boxes->second;
}

// Boxes may stand in front of those that they go on from. What these have no room for is found out first.
void MeasureBoxesBefore(PaginationRun& run, const Box& box, const LinkedText& text) {
  const LinkedBoxes& boxes = GetLinkedBoxes(run, box);
  const PageState before = run.Save();
  for (size_t part = text.rests.size(); part < box.link.part && part == text.rests.size(); ++part) {
    const auto found = boxes.find({box.link.text, static_cast<uint32_t>(part)});
    if (found == boxes.end()) break;
    PlaceBox(run, *found->second, nullptr, {.width = found->second->width, .height = kEndless});
  }
  run.TakeBack(before);
}

ResultBox PlaceLinkedText(PaginationRun& run, const Box& box, const PlacementContext& room) {
  LinkedText& text = run.linked_texts[box.link.text];
  const uint32_t part = box.link.part;
  if (text.is_open) return {};  // a box in itself
  if (text.rests.size() < part) MeasureBoxesBefore(run, box, text);
  if (part == 0) text = {&box};
  if (text.rests.size() < part) return {};
  const RestPtr rest = part > 0 ? text.rests[part - 1] : nullptr;
  text.rests.resize(part);
  text.is_open = true;
  const ResultBox content = part == 0 || rest ? PlaceChildren(run, *text.content, rest, room) : ResultBox();
  text.is_open = false;
  text.rests.push_back(content.outcome == Outcome::goes_on ? content.rest : nullptr);
  return {.height = content.height};
}

// What lies below the content: how high that is must be known before.
void DrawBack(const Box& box, const Area& area, Drawing& drawing) {
  if (box.background >> 24) drawing.FillRect(area, box.background);
  DrawBorder(box.border, area, drawing);
  if (!box.draw_shapes) return;
  const Vec corner{area.x, area.y};
  drawing.MoveBy(corner);
  for (const auto& shape : box.draw_shapes({area.width, area.height})) drawing.AddShape(shape);
  drawing.MoveBy(Vec{} - corner);
}

}  // namespace

ResultBox PlaceBox(PaginationRun& run, const Box& box, const RestPtr& rest, const PlacementContext& context) {
  const Sides<Unit> frame = GetFrame(box), &padding = box.padding;
  const Unit frame_width = box.indent + frame[Direction::left] + frame[Direction::right];
  const Unit side_padding = padding[Direction::left] + padding[Direction::right];
  Unit width = box.width > 0 ? box.width : std::max(context.width - frame_width, 0);
  if (box.fits_lines) width = MeasureChildren(run, box).natural + side_padding;
  const Unit spare = context.width - frame_width - width;
  const Vec place{box.indent + frame[Direction::left] + Place(box.across, box.fits_lines ? spare : std::max(spare, 0)),
                  context.above + (rest ? 0 : box.before) + frame[Direction::up]};
  const Unit below_content = padding[Direction::down] + frame[Direction::down];

  PlacementContext room = context;
  const Vec inside = place + Vec{padding[Direction::left], padding[Direction::up]};
  room.origin = context.origin + inside;
  room.width = std::max(width - side_padding, 0);
  room.height = context.height - inside.y - below_content;
  room.above = 0;
  const bool keeps_height = box.excess != Excess::makes_higher;
  if (keeps_height) room.height = kEndless, room.is_empty = true;
  const size_t under = run.drawing.GetSize();
  const uint32_t inner = run.drawing.Open(inside);
  ResultBox content;
  if (box.link.text) {
    room.height = std::max(box.height - padding[Direction::up] - padding[Direction::down], 0) + run.state.note_height;
    content = PlaceLinkedText(run, box, room);
  } else {
    content = PlaceChildren(run, box, rest, room);
  }
  if (keeps_height) content = {.height = content.height};
  run.drawing.Close();
  const bool is_cut =
      !box.link.text && box.excess == Excess::is_hidden && inside.y + content.height > place.y + box.height;
  if (is_cut) {
    run.drawing.BeginUnder(under);
    run.drawing.BeginClip({place.x, place.y, width, box.height});
    run.drawing.EndUnder();
    run.drawing.EndClip();
  }

  const Unit below =
      content.outcome == Outcome::done ? std::clamp(room.height - content.height, 0, std::max(content.below, 0)) : 0;
  const Unit used = padding[Direction::up] + content.height + below + padding[Direction::down];
  Unit height = content.outcome == Outcome::done ? std::max(used, rest ? 0 : box.height) : used;
  if (keeps_height) height = box.height;
  const bool fits = place.y + height + frame[Direction::down] <= context.height - run.state.note_height;
  if (content.outcome == Outcome::done && !is_cut) run.drawing.MoveBox(inner, {0, Place(box.down, height - used)});
  run.drawing.BeginUnder(under);
  DrawBack(box, {place.x, place.y, width, height}, run.drawing);
  run.drawing.EndUnder();

  const bool may_wait = !rest && !context.is_empty;
  const bool is_whole = content.outcome == Outcome::done && fits;
  if (content.outcome == Outcome::waits || (may_wait && !fits) || (may_wait && box.keeps_together && !is_whole))
    return {Outcome::waits, content.ends};
  ResultBox result = content;
  result.height = place.y + height + frame[Direction::down];
  result.below = content.outcome == Outcome::done ? box.after : 0;
  return result;
}

ContentWidths MeasureBox(PaginationRun& run, const Box& box) {
  const Sides<Unit> frame = GetFrame(box);
  const Unit outside = box.indent + frame[Direction::left] + frame[Direction::right];
  if (box.width > 0) return {box.width + outside, box.width + outside};
  const Unit around = outside + box.padding[Direction::left] + box.padding[Direction::right];
  const ContentWidths content = MeasureChildren(run, box);
  return {content.narrowest + around, content.natural + around};
}

}  // namespace qox::Layout
