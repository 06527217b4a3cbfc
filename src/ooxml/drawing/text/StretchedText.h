// Decorative text, which is as large as its shape. Where a file wants it bent, it is stretched and stays straight.
#pragma once

#include "layout/elements/insets/Canvas.h"
#include "ooxml/drawing/text/TextRoom.h"

namespace qox::OOXML {

bool IsStretched(const XML::Node* properties);  // a:bodyPr, or null

// The paragraphs of the box in the format of their first letters. Null when there are none, or so many that they are
// meant to break into lines.
std::shared_ptr<const Layout::Lettering> MakeLettering(const Layout::Box& text);

}  // namespace qox::OOXML
