#include "layout/model/LayoutElement.h"

#include <atomic>

#include "base/core/Exception.h"

namespace qox::Layout {
namespace {

constexpr int kMostLevels = 300;  // functions that walk the tree call themselves once a level, on any thread's stack

int CountParents(const Element* element) {
  int count = 0;
  while ((element = element->Parent())) ++count;
  return count;
}

}  // namespace

Element::Element(Kind kind) noexcept : m_serial(MakeSerial()), m_kind(static_cast<uint64_t>(kind)) {}

uint64_t Element::MakeSerial() noexcept {
  static std::atomic<uint64_t> last;
  return last.fetch_add(1, std::memory_order_relaxed) + 1;
}

Element& ContentNode::Insert(std::unique_ptr<Element> element, Element* before) {
  QOX_REQUIRE(element && !element->m_parent, "The element already stands somewhere");
  QOX_REQUIRE(!before || before->m_parent == this, "The neighbour stands in another node");
  QOX_REQUIRE(CountParents(this) < kMostLevels, "The document has too many levels");
  Element* added = element.release();
  Element* previous = before ? before->m_previous : m_last;
  added->m_parent = this;
  added->m_previous = previous;
  added->m_next = before;
  (previous ? previous->m_next : m_first) = added;
  (before ? before->m_previous : m_last) = added;
  ChildrenChanged(previous);
  return *added;
}

std::unique_ptr<Element> ContentNode::Take(Element& element) {
  QOX_REQUIRE(element.m_parent == this, "The element stands in another node");
  (element.m_previous ? element.m_previous->m_next : m_first) = element.m_next;
  (element.m_next ? element.m_next->m_previous : m_last) = element.m_previous;
  const Element* previous = element.m_previous;
  element.m_parent = nullptr;
  element.m_previous = element.m_next = nullptr;
  ChildrenChanged(previous);
  return std::unique_ptr<Element>(&element);
}

Element* NextInTree(const Element& element, const ContentNode& root) {
  const ContentNode* node = AsNode(&element);
  return node && node->First() ? node->First() : NextBehind(element, root);
}

Element* NextBehind(const Element& element, const ContentNode& root) {
  const Element* last = &element;
  while (last != &root && !last->Next()) last = last->Parent();
  return last == &root ? nullptr : last->Next();
}

ContentNode* FindCommonParent(const Element& a, const Element& b) {
  ContentNode *over_a = a.Parent(), *over_b = b.Parent();
  int deeper = CountParents(&a) - CountParents(&b);
  for (; deeper > 0; --deeper) over_a = over_a->Parent();
  for (; deeper < 0; ++deeper) over_b = over_b->Parent();
  for (; over_a != over_b; over_b = over_b->Parent()) over_a = over_a->Parent();
  return over_a;
}

}  // namespace qox::Layout
