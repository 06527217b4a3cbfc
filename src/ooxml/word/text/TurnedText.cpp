#include "ooxml/word/text/TurnedText.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "layout/elements/insets/Canvas.h"
#include "ooxml/values/Lengths.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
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

}  // namespace

Turn ReadTextTurn(const Node* direction) {
  constexpr TokenRow<Turn> kTurns[] = {{tok::btLr, Turn::up},        {tok::tb, Turn::vertical},
                                       {tok::tbV, Turn::vertical},   {tok::tbRl, Turn::vertical},
                                       {tok::tbLrV, Turn::vertical}, {tok::tbRlV, Turn::down}};
  return Map(kTurns, direction ? direction->Get(w::TextDirection::val) : std::nullopt, Turn::none);
}

Layout::Unit GuessLineLength(const Node& text) {
  return Layout::ToUnits({std::min(CountLetters(text) * kLetter, kLongestLine)});
}

Layout::Box& AddTurnedBox(Layout::ContentNode& into, Layout::Vec size, Turn turn) {
  auto style = std::make_shared<Layout::Style>();
  style->Set<&Layout::ResolvedFormat::size>(Layout::ToUnits({1}));
  // Lines that run downwards begin at the right edge, also where the place turns out narrower or wider.
  if (turn != Turn::up)
    style->Set<&Layout::ResolvedParagraph::justification>(Layout::Justification::end)
        .Set<&Layout::ResolvedParagraph::overflow>(Layout::Overflow::runs_on);
  auto& figure = into.Add<Layout::Paragraph>(style).Add<Layout::Canvas>(size).Add<Layout::Figure>();
  figure.size = {size.y, size.x};
  figure.matrix = turn == Turn::up ? Matrix2D(0, -1, 1, 0, 0, size.y) : Matrix2D(0, 1, -1, 0, size.x, 0);
  auto& box = figure.Add<Layout::Box>();
  box.width = size.y;
  box.height = size.x;
  box.excess = Layout::Excess::is_seen;
  box.is_vertical = turn == Turn::vertical;
  return box;
}

}  // namespace qox::OOXML
