// A slide, a layout or a master. All three are pages with shapes: those of the master lie below those of the layout,
// and these below those of the slide. What a page doesn't say of its colours it takes from the page below.
#pragma once

#include "ooxml/drawing/objects/DrawingObject.h"
#include "ooxml/drawing/paint/FlowTheme.h"
#include "ooxml/slide/deck/Placeholder.h"

namespace qox::Slides {

struct SlidePage {
  // A shape that shapes of slides take their place and look from
  struct Pattern {
    Placeholder key;
    OOXML::DrawingObject shape;
  };

  const SlidePage* below = nullptr;  // the layout of a slide, the master of a layout
  std::shared_ptr<const OOXML::FlowTheme> theme = {};
  OOXML::ColorMap colors = OOXML::kUsualColorMap;
  std::optional<OOXML::DrawingObject> background = {};  // a shape of the page's size
  OOXML::DrawingObject shapes = {};                     // a group
  std::vector<Pattern> patterns = {};                   // of a layout or master: they aren't drawn
  bool shows_below = true;                              // the shapes there
  const XML::Node* text_styles = nullptr;               // of a master: p:txStyles
  const XML::Node* timing = nullptr;                    // of a slide: its animations

  OOXML::ColorContext GetColors() const { return {*theme, colors, {}}; }
};

// `theme` is that of a page that has none, and no page below.
SlidePage ReadSlidePage(opc::Part& part, const SlidePage* below, const std::shared_ptr<const OOXML::FlowTheme>& theme);
void TakePatterns(SlidePage& page);  // out of its shapes

// The shapes that a placeholder takes after, the nearest first, each for what that one leaves open.
std::vector<const OOXML::DrawingObject*> FindPatterns(const SlidePage& page, const Placeholder& placeholder);

}  // namespace qox::Slides
