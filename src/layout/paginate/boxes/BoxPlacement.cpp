/*
 * Places a box with its content on a page and measures how wide it wants to be. PlaceBox finds the
 * corner and width, makes a room for the content, lets the children or a linked text draw into it,
 * and only then, with the height known, puts the clip, background and border beneath. At the end
 * it decides whether the box stays, goes on or waits for the next page. Boxes with the same link
 * share one text, whose rests are kept in the run from one box to the next.
 */
#include "layout/paginate/boxes/BoxPlacement.h"

#include <algorithm>
#include <utility>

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

Unit GetSidePadding(const Box& box) { return box.padding[Direction::left] + box.padding[Direction::right]; }

// Values ordered before begin count as begin. A negative spare moves things the other way, so
// callers that don't want this clamp it first.
Unit Place(Alignment alignment, Unit spare) {
  if (alignment <= Alignment::begin) return 0;
  return alignment == Alignment::middle ? spare / 2 : spare;
}

// The tree is searched once for each root and the result kept in the run. When two boxes claim the
// same part of a text, emplace keeps the first one.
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
  // Placing a box adds one rest, which makes the next part possible. The loop ends when a part is
  // missing or its placing added nothing. The page is put back afterwards, and PlaceLinkedText
  // goes on to read the rests gathered here.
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
  // The box of part 0 holds the text itself, so placing it starts the text afresh and forgets the
  // rests found by measuring.
  if (part == 0) text = {&box};
  if (text.rests.size() < part) return {};
  // A null rest for a later part means that the text ended before it. Such a box stays empty and
  // hands on null in turn.
  const RestPtr rest = part > 0 ? text.rests[part - 1] : nullptr;
  // Drops the rests of this part and later ones, so that a box can be placed a second time.
  text.rests.resize(part);
  text.is_open = true;
  const ResultBox content = part == 0 || rest ? PlaceChildren(run, *text.content, rest, room) : ResultBox();
  text.is_open = false;
  text.rests.push_back(content.outcome == Outcome::goes_on ? content.rest : nullptr);
  // Only the height is returned: what is left belongs to the next box of the link and not to the
  // next page.
  return {.height = content.height};
}

// What lies below the content: how high that is must be known before.
void DrawBack(const Box& box, const Area& area, Drawing& drawing) {
  // The top byte is the opacity, and a colour without any isn't drawn.
  if (box.background >> 24) drawing.FillRect(area, box.background);
  DrawBorder(box.border, area, drawing);
  if (!box.draw_shapes) return;
  const Vec corner{area.x, area.y};
  drawing.MoveBy(corner);
  for (const auto& shape : box.draw_shapes({area.width, area.height})) drawing.AddShape(shape);
  drawing.MoveBy(Vec{} - corner);
}

// Where the box stands in its room, between its borders, and its content in it
struct BoxPlace {
  Vec corner, inside;
  Unit width;
};

// The space before the box counts only for its first piece. With a page width of 3200, a left
// border of 40 and a box width of 1000, the spare room is 3160 - 1000 = 2160, so a box aligned to
// the end starts at 40 + 2160 = 2200.
BoxPlace FindPlace(PaginationRun& run, const Box& box, const PlacementContext& context, bool is_first) {
  const Sides<Unit> frame = GetFrame(box);
  const Unit left = box.indent + frame[Direction::left], room = context.width - left - frame[Direction::right];
  const Unit width = box.fits_lines  ? MeasureChildren(run, box).natural + GetSidePadding(box)
                     : box.width > 0 ? box.width
                                     : std::max(room, 0);
  // A box as wide as its lines may be wider than the room, and then sticks out on both sides when
  // centred. Others start at the left edge instead.
  const Unit spare = box.fits_lines ? room - width : std::max(room - width, 0);
  const Vec corner{left + Place(box.across, spare), context.above + (is_first ? box.before : 0) + frame[Direction::up]};
  return {corner, corner + Vec{box.padding[Direction::left], box.padding[Direction::up]}, width};
}

PlacementContext MakeRoom(const PaginationRun& run, const Box& box, const BoxPlace& place,
                          const PlacementContext& context) {
  const Unit above = box.padding[Direction::up], below = box.padding[Direction::down];
  PlacementContext room = context;
  room.origin = context.origin + place.inside;
  room.width = std::max(place.width - GetSidePadding(box), 0);
  room.height = context.height - place.inside.y - below - GetFrame(box)[Direction::down];
  room.above = 0;
  // Content of a box with a set height gets endless room and counts as first on its page, so it
  // has no reason to break or wait.
  if (box.excess != Excess::makes_higher) room.height = kEndless, room.is_empty = true;
  // Must come after the line above, as a linked text has to break at the height of its box. The
  // note room is added because notes at the foot of the page take nothing from a box of set
  // height.
  if (box.link.text) room.height = std::max(box.height - above - below, 0) + run.GetNoteRoom();
  return room;
}

}  // namespace

ResultBox PlaceBox(PaginationRun& run, const Box& box, const RestPtr& rest, const PlacementContext& context) {
  const BoxPlace place = FindPlace(run, box, context, !rest);
  const PlacementContext room = MakeRoom(run, box, place, context);
  // Marks the place in the drawing beneath which the clip and the background go later.
  const size_t under = run.drawing.GetSize();
  const uint32_t inner = run.drawing.Open(place.inside);
  const bool is_vertical = std::exchange(run.is_vertical, box.is_vertical);
  ResultBox content = box.link.text ? PlaceLinkedText(run, box, room) : PlaceChildren(run, box, rest, room);
  run.is_vertical = is_vertical;
  run.drawing.Close();
  const bool keeps_height = box.excess != Excess::makes_higher;
  // Drops the rest and the outcome of the content, so a box of set height doesn't go on to another
  // page.
  if (keeps_height) content = {.height = content.height};
  const bool is_done = content.outcome == Outcome::done;
  const bool is_too_high = place.inside.y + content.height > place.corner.y + box.height;
  const bool is_cut =
      !box.link.text && (box.excess == Excess::is_cut || (box.excess == Excess::is_hidden && is_too_high));
  if (is_cut) {
    // The clip begins beneath the content and ends after it. The background and border are put at
    // the same mark later and so come before the clip, which would otherwise cut off the border
    // outside its area.
    run.drawing.BeginUnder(under);
    run.drawing.BeginClip({place.corner.x, place.corner.y, place.width, box.height});
    run.drawing.EndUnder();
    run.drawing.EndClip();
  }

  // The space after the last child is kept only as far as the room allows: with 60 left, 100
  // shrinks to 60.
  const Unit below = is_done ? std::clamp(room.height - content.height, 0, std::max(content.below, 0)) : 0;
  const Unit used = box.padding[Direction::up] + content.height + below + box.padding[Direction::down];
  // box.height is a least height only for a box that is done in one piece. Pieces of a divided box
  // are as high as what they hold.
  const Unit height = keeps_height ? box.height : is_done && !rest ? std::max(used, box.height) : used;
  // Content that is cut stays at the top, so that its beginning remains visible.
  if (is_done && !(is_cut && is_too_high)) run.drawing.MoveBox(inner, {0, Place(box.down, height - used)});
  run.drawing.BeginUnder(under);
  DrawBack(box, {place.corner.x, place.corner.y, place.width, height}, run.drawing);
  run.drawing.EndUnder();

  ResultBox result = content;
  result.height = place.corner.y + height + GetFrame(box)[Direction::down];
  result.below = is_done ? box.after : 0;
  // Only a first piece on a page that already holds something may wait. Without this a box higher
  // than a page would wait forever.
  const bool fits = result.height <= context.height - run.GetNoteRoom(), may_wait = !rest && !context.is_empty;
  const bool must_wait = may_wait && (!fits || (box.keeps_together && !is_done));
  return content.outcome == Outcome::waits || must_wait ? ResultBox{Outcome::waits, content.ends} : result;
}

// box.width includes the padding but neither indent nor border, so these are added: a width of
// 1000 with a border of 40 needs 1040, and can't get narrower.
ContentWidths MeasureBox(PaginationRun& run, const Box& box) {
  const Sides<Unit> frame = GetFrame(box);
  const Unit outside = box.indent + frame[Direction::left] + frame[Direction::right];
  if (box.width > 0) return {box.width + outside, box.width + outside};
  const Unit around = outside + GetSidePadding(box);
  const ContentWidths content = MeasureChildren(run, box);
  return {content.narrowest + around, content.natural + around};
}

}  // namespace qox::Layout
