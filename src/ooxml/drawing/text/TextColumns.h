// Text of a shape in several columns, which are boxes side by side that share it.
#pragma once

#include "layout/model/LayoutElement.h"
#include "ooxml/drawing/text/TextRoom.h"

namespace qox::OOXML {

struct TextColumns {
  int32_t count = 1;
  Layout::Unit gap = 0;
  bool begin_right = false;
};
TextColumns FindTextColumns(const XML::Node* properties, const TextBases& bases);  // as FindTextRoom

// Makes the box the first column, and adds the others. The last one holds all that is left, however much.
void SplitIntoColumns(const TextColumns& columns, Layout::Box& box, Layout::ContentNode& into);

}  // namespace qox::OOXML
