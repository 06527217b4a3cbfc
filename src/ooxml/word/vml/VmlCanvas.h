// VML elements as drawings of the layout.
#pragma once

#include "layout/elements/boxes/Box.h"
#include "layout/elements/insets/Canvas.h"
#include "ooxml/drawing/vml/VmlLook.h"
#include "ooxml/shapes/VmlGeometry.h"
#include "ooxml/word/document/WordBuild.h"
#include "ooxml/word/vml/VmlTypes.h"

namespace qox::OOXML {

bool IsVmlShape(const XML::Node& element);  // or a picture, or a group

// Where an element lies in what is around it, before it is turned
VmlFrame ReadVmlFrame(const XML::Node& element, VmlUnits units = {});

VmlLook ReadVmlLook(const WordBuild& build, const Story& story, const XML::Node& shape, const VmlType* type,
                    Point size);
// The outline of a single shape. Its type may be null.
Outline FindVmlOutline(const XML::Node& shape, const VmlType* type, const VmlLook& look, Point size);

// Puts a shape, a picture or a group on the canvas, as large as this. Places are counted in points.
void DrawVml(WordBuild& build, const Story& story, const XML::Node& element, const VmlFrame& frame,
             Layout::Canvas& into);

// The text of v:textbox, which is `frame`, with its distance from the sides of the box. `paper` is the colour below.
void BuildVmlText(WordBuild& build, const Story& story, const XML::Node& shape, const XML::Node& frame,
                  const XML::Node& text, uint32_t paper, Layout::Box& into);

}  // namespace qox::OOXML
