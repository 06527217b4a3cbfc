// Text whose lines run upwards or downwards, in cells and frames.
#pragma once

#include "layout/elements/boxes/Box.h"
#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

enum class Turn : uint8_t { none, up, down, vertical };  // the last one leaves letters of East Asia upright

Turn ReadTextTurn(const XML::Node* direction);  // w:textDirection, which may be null

// How long lines may be where nobody has said so.
Layout::Unit GuessLineLength(const XML::Node& text);

// The box for such text, as wide as a line is long. `size` is that of its place, seen by those who don't turn the page.
Layout::Box& AddTurnedBox(Layout::ContentNode& into, Layout::Vec size, Turn turn);

}  // namespace qox::OOXML
