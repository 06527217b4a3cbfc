// What later programs add to an element: a list of extensions, each with an element of its own.
#pragma once

#include "io/schema/Node.h"

namespace qox::OOXML {

// The list may be null. Null: no extension has such an element.
inline const XML::Node* FindExtension(const XML::Node* list, XML::Name element) {
  for (const XML::Node* one = list ? list->First() : nullptr; one; one = one->Next())
    if (const XML::Node* found = one->Child(element)) return found;
  return nullptr;
}

}  // namespace qox::OOXML
