// The tree that a flow document is: each node owns the elements in it, which know their neighbours.
#pragma once

#include <cstdint>
#include <memory>
#include <utility>

namespace qox::Layout {

enum class Kind : uint8_t { document, section, paragraph, text_run };

class ContentNode;

class Element {
public:
  virtual ~Element() = default;
  Element(const Element&) = delete;
  Element& operator=(const Element&) = delete;

  Kind GetKind() const noexcept { return m_kind; }
  Element* Next() const noexcept { return m_next; }
  Element* Previous() const noexcept { return m_previous; }
  ContentNode* Parent() const noexcept { return m_parent; }

protected:
  explicit Element(Kind kind) noexcept : m_kind(kind) {}

private:
  friend ContentNode;

  const Kind m_kind;
  Element *m_next = nullptr, *m_previous = nullptr;
  ContentNode* m_parent = nullptr;
};

class ContentNode : public Element {
public:
  ~ContentNode() override {
    while (m_last) Take(*m_last);
  }

  Element* First() const noexcept { return m_first; }
  Element* Last() const noexcept { return m_last; }

  template <class T, class... Args>
  T& Add(Args&&... args) {  // at the end
    return static_cast<T&>(Insert(std::make_unique<T>(std::forward<Args>(args)...)));
  }
  Element& Insert(std::unique_ptr<Element> element, Element* before = nullptr);
  std::unique_ptr<Element> Take(Element& element);  // out of this node

protected:
  using Element::Element;

private:
  Element *m_first = nullptr, *m_last = nullptr;
};

// The element as one of a kind, or null. Each kind is one class.
template <class T>
T* As(Element* element) {
  return element && element->GetKind() == T::kKind ? static_cast<T*>(element) : nullptr;
}
template <class T>
const T* As(const Element* element) {
  return As<T>(const_cast<Element*>(element));
}

}  // namespace qox::Layout
