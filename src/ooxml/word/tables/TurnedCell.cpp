#include "ooxml/word/tables/TurnedCell.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "layout/elements/boxes/Box.h"
#include "layout/elements/insets/Canvas.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using Common::Matrix2D;
using Layout::Direction;
using Layout::Unit;
using XML::Node;

constexpr double kLetter = 7;         // points that a letter may need
constexpr double kLongestLine = 400;  // where the row is as high as the text is long

// How many letters the longest paragraph has
size_t CountLetters(const Node& node) {
  size_t longest = 0, sum = 0;
  for (XML::Walk walk(node); const Node* child = walk.Next();) {
    const size_t count = child->GetName() == w::el::t ? child->Text().size() : CountLetters(*child);
    sum += count;
    longest = std::max(longest, count);
  }
  return node.GetName() == w::el::p ? sum : std::max(longest, node.GetName() == w::el::r ? sum : 0);
}

// Chinese letters stay upright and stand below each other, as they do in a narrow cell.
bool HasUprightLetters(const Node& node) {
  for (XML::Walk walk(node); const Node* child = walk.Next();) {
    if (child->GetName() != w::el::t) {
      if (HasUprightLetters(*child)) return true;
      continue;
    }
    for (StringRef text = child->Text(); !text.empty();)
      if (const uint32_t letter = text.PopFrontCodePoint(); letter >= 0x2E80 && letter < 0xE000) return true;
  }
  return false;
}

}  // namespace

Layout::ContentNode& AddRoomForText(const Node& node, Unit width, Unit height, Layout::TableCell& cell) {
  const Node* properties = node.Child(w::el::tcPr);
  const Node* direction = properties ? properties->Child(w::el::textDirection) : nullptr;
  const auto kind = direction ? direction->Get(w::TextDirection::val) : std::nullopt;
  const bool runs_up = kind == tok::btLr;
  if ((!runs_up && kind != tok::tbRl) || HasUprightLetters(node)) return cell;

  const Unit across = width - cell.padding[Direction::left] - cell.padding[Direction::right];
  Unit along = height - cell.padding[Direction::up] - cell.padding[Direction::down];
  if (height <= 0) along = Layout::ToUnits({std::min(CountLetters(node) * kLetter, kLongestLine)});
  if (across <= 0 || along <= 0) return cell;

  auto style = std::make_shared<Layout::Style>();
  style->Set<&Layout::ResolvedFormat::size>(Layout::ToUnits({1}));
  auto& canvas = cell.Add<Layout::Paragraph>(style).Add<Layout::Canvas>(Layout::Vec{across, along});
  auto& figure = canvas.Add<Layout::Figure>();
  figure.size = {along, across};
  figure.matrix = runs_up ? Matrix2D(0, -1, 1, 0, 0, along) : Matrix2D(0, 1, -1, 0, across, 0);
  auto& box = figure.Add<Layout::Box>();
  box.width = along;
  box.height = across;
  box.excess = Layout::Excess::is_seen;
  box.down = std::exchange(cell.down, Layout::Alignment::begin);
  return box;
}

}  // namespace qox::OOXML
