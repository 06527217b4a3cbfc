/*
 * Reads how many columns a text has and lays them out as boxes side by side. Each property comes
 * from the nearest node that states it. The split then reuses the given box as the first column
 * and ties the others to it with a common serial and a rising index.
 */
#include "ooxml/drawing/text/TextColumns.h"

#include <algorithm>

#include "io/schema/office/a.h"
#include "ooxml/values/Lengths.h"

namespace qox::OOXML {

using Layout::Direction;
using Layout::Unit;

TextColumns FindTextColumns(const XML::Node* properties, const TextBases& bases) {
  constexpr int32_t kMostColumns = 16;
  using Body = XML::a::TextBodyProperties;
  const auto find = [&](auto attribute) {  // the first answer
    auto answer = properties ? properties->Get(attribute) : std::nullopt;
    for (size_t i = 0; !answer && i < bases.rooms.size(); ++i) answer = bases.rooms[i]->Get(attribute);
    return answer;
  };
  // A count of 0 becomes 1 and one of 40 becomes 16; a negative gap counts as 0.
  return {std::clamp(find(Body::numCol).value_or(1), 1, kMostColumns),
          std::max(ToUnits(find(Body::spcCol).value_or(0)), 0), find(Body::rtlCol).value_or(false)};
}

void SplitIntoColumns(const TextColumns& columns, Layout::Box& box, Layout::ContentNode& into) {
  constexpr Unit kEnough = 20;  // times the height of a column
  const Unit begin = box.padding[Direction::left], room = box.width - begin - box.padding[Direction::right];
  // Width 1000, paddings of 50, a gap of 60 and 3 columns: room is 900, width 260, and the columns
  // begin at 50, 370 and 690.
  const Unit width = (room - (columns.count - 1) * columns.gap) / columns.count;
  if (columns.count < 2 || width <= 0) return;
  box.width = width;
  box.padding[Direction::left] = box.padding[Direction::right] = 0;
  box.link.text = Layout::Element::MakeSerial();
  for (int32_t i = 0; i < columns.count; ++i) {
    Layout::Box& column = i == 0 ? box : into.Add<Layout::Box>();
    column.width = width, column.height = box.height, column.padding = box.padding;
    column.down = box.down, column.excess = box.excess;
    column.link = {box.link.text, static_cast<uint32_t>(i)};
    column.indent = begin + (columns.begin_right ? columns.count - 1 - i : i) * (width + columns.gap);
    if (i + 1 < columns.count) continue;
    // Dividing before multiplying keeps the height within kMostUnits.
    column.height = std::min(column.height, Layout::kMostUnits / kEnough) * kEnough;
    // In so high a box, text in the middle or at the end would lie far below the shape.
    column.down = Layout::Alignment::begin;
  }
}

}  // namespace qox::OOXML
