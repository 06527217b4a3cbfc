// Each node of a tree in the order of the document, however deep it lies.
#pragma once

#include "io/schema/Node.h"

namespace qox::OOXML {

template <class Visit>
void VisitNodes(const XML::Node& top, Visit visit) {
  for (const XML::Node* node = &top; node;) {
    visit(*node);
    if (node->First()) {
      node = node->First();
      continue;
    }
    while (node != &top && !node->Next()) node = node->Parent();
    node = node == &top ? nullptr : node->Next();
  }
}

}  // namespace qox::OOXML
