// The shapes of old slides, masters and notes as those of new ones. Outlines stay in the language of old shapes
// (DrawingLook.h).
//
//   group       the record of its own shape comes first; 16 bytes: left, top, right, bottom, which its members count by
//   text box    lies in the shape, beside its options
#pragma once

#include "legacy/slides/text/OldSlideText.h"

namespace qox::Legacy {

// All of them, into p:spTree
void WriteSlideShapes(XML::Tree& tree, const XML::Node& shapes, const SlideTextSource& source);

// One alone, which may come from the master of the slide
void WriteSlideShape(XML::Tree& tree, const XML::Node& parent, const OfficeRecord& container,
                     const SlideTextSource& source);

// a:bodyPr for the room that text has in a shape, and its paragraphs
void WriteSlideTextBody(XML::Tree& tree, const XML::Node& body, const OfficeRecord& container,
                        const ShapeOptions& options, SlideTextType expected, const SlideTextSource& source);

}  // namespace qox::Legacy
