/*
 * Copies a tree of elements from the top down: each element is copied as its real class, reported,
 * and then filled with copies of its children.
 */
#include "layout/elements/ElementCopy.h"

#include "base/core/Exception.h"
#include "layout/elements/ElementTypes.h"

namespace qox::Layout {
namespace {

std::unique_ptr<Element> CopyAlone(const Element& element) {
  std::unique_ptr<Element> copy;
  const auto copy_as = [&]<class T>(const T& one) { copy = std::make_unique<T>(one); };
  QOX_REQUIRE(VisitElement(element, copy_as), "A document stands in no other one");
  return copy;
}

}  // namespace

std::unique_ptr<Element> CopyElement(const Element& element, const ElementCopied& tell) {
  std::unique_ptr<Element> copy = CopyAlone(element);
  tell(element, *copy);
  const ContentNode* node = AsNode(&element);
  // An element that can't have children skips the loop, so the copy, being of the same class, is
  // surely a node here.
  for (const Element* child = node ? node->First() : nullptr; child; child = child->Next())
    AsNode(copy.get())->Insert(CopyElement(*child, tell));
  return copy;
}

}  // namespace qox::Layout
