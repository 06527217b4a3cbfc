/*
 * Walks the children of a content node for the C iterator interface by following each element's
 * Next link until it is null.
 */
#include "api/frame/PolyIterator.h"
#include "api/layout/Elements.h"

namespace qox::api {
namespace {

using Layout::Element;

class PolyContentNodeIterator final : public PolyIterator {
public:
  explicit PolyContentNodeIterator(Element* first) : m_current(ToHandle(first)) {}

  void Next() override { m_current = ToHandle(ToElement(m_current)->Next()); }
  // True while there is a current element, not only when another follows. Next and the handle
  // behind Current depend on it, so check this first.
  bool HasNext() const override { return m_current; }
  void* Current() override { return &m_current; }
  void Assign(const PolyIterator& source) override {
    *this = SameKind<PolyContentNodeIterator>(source, "qox::PolyContentNodeIterator::Assign");
  }
  std::unique_ptr<PolyIterator> Clone() const override { return std::make_unique<PolyContentNodeIterator>(*this); }

private:
  QOX_ContentElement m_current;
};

}  // namespace

QOX_Iterator MakeChildIterator(const Layout::ContentNode& node) {
  return NewHandle(std::make_unique<PolyContentNodeIterator>(node.First()));
}

}  // namespace qox::api
