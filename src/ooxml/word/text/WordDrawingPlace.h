// Where Word's drawings stand: what wp:inline and wp:anchor say around the drawing itself.
#pragma once

#include "layout/elements/Section.h"
#include "layout/elements/boxes/FloatingBox.h"
#include "ooxml/drawing/objects/DrawingObject.h"

namespace qox::OOXML {

class DrawingPlace {
public:
  DrawingPlace(const XML::Node& node, const Layout::PageFormat& page);

  bool IsInline() const;
  // Sets what text flows around. It keeps away from effects, too, and from what a drawing covers that lies on its side.
  void SetOutline(const FlowTransformation& transformation, Layout::FloatingBox& box) const;

  Layout::Vec size;                     // before it is turned
  Layout::Sides<Layout::Unit> effects;  // shadows and the like need so much room around it
  FlowNonVisualProperties about;

private:
  const XML::Node& m_node;
};

}  // namespace qox::OOXML
