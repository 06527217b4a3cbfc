#include "layout/model/LayoutElement.h"

#include "base/core/Exception.h"

namespace qox::Layout {

Element& ContentNode::Insert(std::unique_ptr<Element> element, Element* before) {
  QOX_REQUIRE(element && !element->m_parent, "The element already stands somewhere");
  QOX_REQUIRE(!before || before->m_parent == this, "The neighbour stands in another node");
  Element* added = element.release();
  Element* previous = before ? before->m_previous : m_last;
  added->m_parent = this;
  added->m_previous = previous;
  added->m_next = before;
  (previous ? previous->m_next : m_first) = added;
  (before ? before->m_previous : m_last) = added;
  return *added;
}

std::unique_ptr<Element> ContentNode::Take(Element& element) {
  QOX_REQUIRE(element.m_parent == this, "The element stands in another node");
  (element.m_previous ? element.m_previous->m_next : m_first) = element.m_next;
  (element.m_next ? element.m_next->m_previous : m_last) = element.m_previous;
  element.m_parent = nullptr;
  element.m_previous = element.m_next = nullptr;
  return std::unique_ptr<Element>(&element);
}

}  // namespace qox::Layout
