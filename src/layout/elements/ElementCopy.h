// Copies of elements with all that is in them.
#pragma once

#include <functional>

#include "layout/model/LayoutElement.h"

namespace qox::Layout {

// Tells of each element and its copy, which stands in its parent's one only later. Styles are shared.
using ElementCopied = std::function<void(const Element& element, Element& copy)>;
std::unique_ptr<Element> CopyElement(const Element& element, const ElementCopied& tell);

}  // namespace qox::Layout
