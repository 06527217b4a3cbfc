// Where VML elements stand on the page.
#pragma once

#include "layout/elements/Section.h"
#include "layout/elements/boxes/FloatingBox.h"
#include "ooxml/shapes/VmlGeometry.h"

namespace qox::OOXML {

// Shares of the page or its margins instead of lengths
void ApplyVmlShares(const VmlStyle& style, const Layout::PageFormat& page, Point& size);

// The frame counts points.
void PlaceVmlFloat(const XML::Node& element, const VmlStyle& style, const VmlFrame& frame,
                   const Layout::PageFormat& page, Layout::FloatingBox& box);

// Lets text come as close as the shape or its type says, which may be null. The box has the size of `seen`, in which
// the shape has been turned.
void SetVmlOutline(const XML::Node& element, const XML::Node* type, double degrees, const VmlFrame& frame,
                   const VmlFrame& seen, Layout::FloatingBox& box);

}  // namespace qox::OOXML
