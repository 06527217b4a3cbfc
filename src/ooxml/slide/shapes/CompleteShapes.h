// Gives shapes of slides what they leave open: placeholders take their place and look from shapes of layout and master,
// and all texts what master and presentation say of them.
#pragma once

#include "ooxml/slide/deck/SlidePage.h"

namespace qox::Slides {

// The shapes lie on the page, or on one below it. `text_style` is that of the presentation; it may be null.
// Placeholders that have no place anywhere go.
void CompleteShapes(const SlidePage& page, const XML::Node* text_style, OOXML::DrawingObject& group);

// The nearest one that paints anything; null: the paper is white.
const OOXML::DrawingObject* FindBackground(const SlidePage& page);

}  // namespace qox::Slides
