/*
 * Puts the text and figures of a cell into a cell of the page's table, in one of three ways.
 * Turned text is drawn in a figure with a matrix. Straight text that fits goes right into the
 * table's cell, with padding. Anything else gets two boxes: an outer one that cuts at the seen
 * part, and in it one as large as the whole cell, so that the text keeps its place when an edge of
 * the page divides the cell. Figures are added before the text.
 */
#include "ooxml/sheet/pages/CellContent.h"

#include <cmath>
#include <numbers>

#include "layout/elements/boxes/Box.h"
#include "layout/elements/insets/Canvas.h"

namespace qox::Sheets {

namespace {

using Layout::Alignment;
using Layout::Area;
using Layout::Box;
using Layout::Direction;
using Layout::Excess;
using Layout::Unit;
using Down = CellAlignment::Down;

constexpr Unit kSpace = 40;            // above or below the text, if there is room for it
constexpr double kMostSqueezed = 1.5;  // how much higher than its row a line may be without being cut

Alignment GetDown(const CellLook& look) {
  const Down down = look.alignment ? look.alignment->down : Down::bottom;
  return down == Down::bottom ? Alignment::end : down == Down::center ? Alignment::middle : Alignment::begin;
}

Box& AddBox(Layout::ContentNode& into, const Area& area, Excess excess) {
  auto& box = into.Add<Box>();
  box.indent = area.x;
  box.before = area.y;
  box.width = std::max(area.width, 1);
  box.height = area.height;
  box.excess = excess;
  return box;
}

// Upwards or downwards, beginning at the lower edge of the cell, or where the alignment says
void PutTurned(CellTexts& texts, const ShownCell& shown, const Area& cell, Layout::ContentNode& into) {
  // Needs an alignment with a rotation from 1 to 180, which PutContent checks. Up to 90 the text
  // rises by that angle; beyond, it falls by the rest, so 135 means 45 degrees downwards.
  const uint32_t rotation = shown.look.alignment->rotation;
  const bool is_down = rotation > 90;
  const double angle = (is_down ? rotation - 90 : rotation) * std::numbers::pi / 180;
  const double sine = std::sin(angle), cosine = std::cos(angle);
  const Unit length = texts.MeasureWidth(shown.sheet, shown.place, shown.cell, shown.look) + 1;
  const Unit height = texts.GetLineHeight(shown.look);
  // The upright rectangle around the turned line: at 90 degrees, a line of 1000 by 200 takes 200
  // across and 1000 down.
  const double width = length * cosine + height * sine, depth = length * sine + height * cosine;
  const Layout::Justification side = CellTexts::FindSide(shown.cell, shown.look, shown.sheet.right_to_left);
  const Alignment down = GetDown(shown.look);
  const double free_across = cell.width - width, free_down = cell.height - depth;
  const double left = side == Layout::Justification::center ? free_across / 2
                      : side == Layout::Justification::end  ? free_across - kSpace
                                                            : kSpace;
  const double top = down == Alignment::middle ? free_down / 2 : down == Alignment::end ? free_down - kSpace : kSpace;
  auto& figure = into.Add<Layout::Canvas>(Layout::Vec{}).Add<Layout::Figure>();
  figure.size = {length, height};
  // Turning is about the line's upper left corner, which throws part of it out of that rectangle.
  // Falling text reaches height * sine to the left and is moved right by it; rising text reaches
  // length * sine upwards and is moved down.
  figure.matrix = is_down ? Matrix2D(cosine, sine, -sine, cosine, cell.x + left + height * sine, cell.y + top)
                          : Matrix2D(cosine, -sine, sine, cosine, cell.x + left, cell.y + top + length * sine);
  Box& box = AddBox(figure, {0, 0, length, height}, Excess::is_seen);
  texts.Add(box, shown.sheet, shown.place, shown.cell, shown.look, length);
}

}  // namespace

void PutContent(CellTexts& texts, const ShownCell& shown, const CellRoom& room, Layout::TableCell& into) {
  const auto& alignment = shown.look.alignment;
  const bool is_turned = alignment && alignment->rotation > 0 && alignment->rotation <= 180;
  const bool wraps = IsWrapped(shown.look);
  const Unit line = texts.GetLineHeight(shown.look), height = room.cell.height;
  // Figures need the box that cuts even if the cell is whole.
  const bool is_whole = !room.is_cut && shown.figures.IsEmpty();
  // In a row of 200, an unwrapped line of 250 is squeezed to 200, while one of 320 is above 300
  // and is cut instead. Wrapped text is never squeezed.
  const bool is_squeezed = !wraps && line > height, is_cut = !is_whole || line > kMostSqueezed * height;
  const Unit text_width = std::max(room.cell.width - 2 * kCellPadding, 0);
  const Unit line_height = is_squeezed && !is_cut ? height : 0;
  // Shrinks with the free room: a line of 240 in a row of 260 gets 20, a higher line than the row
  // gets 0.
  const Unit space = std::clamp(height - line, 0, kSpace);
  const Alignment down = GetDown(shown.look);
  const Layout::Justification side = CellTexts::FindSide(shown.cell, shown.look, shown.sheet.right_to_left);
  if (is_turned) {
    Layout::ContentNode& place =
        is_whole ? static_cast<Layout::ContentNode&>(into) : AddBox(into, room.seen, Excess::is_cut);
    Area cell = room.cell;
    // Inside the new box, places count from the corner of the seen part.
    if (!is_whole) cell.x -= room.seen.x, cell.y -= room.seen.y;
    PutFigures(shown.figures, cell, side, down, place);
    if (shown.ShowsText()) PutTurned(texts, shown, cell, place);
    return;
  }
  if (!is_cut) {
    // Added to what the table's cell already has; the box further down is new, so there the space
    // is set.
    into.padding[Direction::left] += kCellPadding;
    into.padding[Direction::right] += kCellPadding;
    if (down != Alignment::middle) into.padding[down == Alignment::end ? Direction::down : Direction::up] += space;
    into.down = down;
    texts.Add(into, shown.sheet, shown.place, shown.cell, shown.look, text_width, line_height);
    return;
  }
  Box& outer = AddBox(into, room.seen, Excess::is_cut);
  PutFigures(shown.figures, {room.cell.x - room.seen.x, room.cell.y - room.seen.y, room.cell.width, height}, side, down,
             outer);
  if (!shown.ShowsText()) return;
  // Its excess is seen, so that the outer box alone does the cutting.
  Box& inner = AddBox(outer, {room.cell.x - room.seen.x + kCellPadding, room.cell.y - room.seen.y, text_width, height},
                      Excess::is_seen);
  inner.down = down;
  if (down != Alignment::middle) inner.padding[down == Alignment::end ? Direction::down : Direction::up] = space;
  Cell seen = shown.cell;
  // Centered text may reach out on both sides, so there is no single edge to measure from, and it
  // stays whole.
  if (!wraps && (side == Layout::Justification::start || side == Layout::Justification::end)) {
    const bool is_at_end = side == Layout::Justification::end;
    const Unit begin = room.cell.x, end = room.cell.x + room.cell.width;
    // From the edge where the text begins to the far edge of the seen part. With a cell from -500
    // to 1500 and 0 to 800 seen, text at the start has 1300, text at the end 1500.
    const Unit length = is_at_end ? end - room.seen.x : room.seen.x + room.seen.width - begin;
    seen.text = texts.CutToRoom(seen.text, shown.look, length, is_at_end);
  }
  texts.Add(inner, shown.sheet, shown.place, seen, shown.look, text_width, line_height);
}

}  // namespace qox::Sheets
