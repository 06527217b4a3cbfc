/*
 * Finds the place for the text of a cell: a turned box inside its padding, or the cell itself if
 * nothing is turned or no room is left.
 */
#include "ooxml/word/tables/TurnedCell.h"

#include "ooxml/word/text/TurnedText.h"

namespace qox::OOXML {

Layout::ContentNode& AddRoomForText(const XML::Node& node, Layout::Unit width, Layout::Unit height,
                                    Layout::TableCell& cell) {
  using Layout::Direction;
  const XML::Node* properties = node.Child(XML::w::el::tcPr);
  const Turn turn = ReadTextTurn(Descend(properties, XML::w::el::textDirection));
  if (turn == Turn::none) return cell;

  const Layout::Unit across = width - cell.padding[Direction::left] - cell.padding[Direction::right];
  Layout::Unit along = height - cell.padding[Direction::up] - cell.padding[Direction::down];
  // Without a stated height the content has to tell how long its lines get.
  if (height <= 0) along = GuessLineLength(node);
  if (across <= 0 || along <= 0) return cell;
  Layout::Box& box = AddTurnedBox(cell, {across, along}, turn);
  // The vertical alignment moves from the cell to the box, so the cell must have its format before
  // this.
  box.down = std::exchange(cell.down, Layout::Alignment::begin);
  return box;
}

}  // namespace qox::OOXML
