// The tree that a flow document is: each node owns the elements in it, which know their neighbours.
#pragma once

#include <cstdint>
#include <memory>
#include <utility>

namespace qox::Layout {

enum class Kind : uint8_t {
  document,
  section,
  group,
  paragraph,
  table,
  table_row,
  table_cell,
  box,
  floating_box,
  note,
  canvas,
  figure,
  chart,
  text_run,
  image,
  anchor,
  field,
  running_text,
  formula,
  rule,
  line_break
};

class ContentNode;

class Element {
public:
  virtual ~Element() = default;
  Element& operator=(const Element&) = delete;

  Kind GetKind() const noexcept { return static_cast<Kind>(m_kind); }
  uint64_t GetSerial() const noexcept { return m_serial; }  // no other element ever has it, so maps have it for a key
  static uint64_t MakeSerial() noexcept;                    // for others who need such a number
  Element* Next() const noexcept { return m_next; }
  Element* Previous() const noexcept { return m_previous; }
  ContentNode* Parent() const noexcept { return m_parent; }

protected:
  explicit Element(Kind kind) noexcept;
  Element(const Element& other) noexcept : Element(other.GetKind()) {}  // the copy stands nowhere

private:
  friend ContentNode;

  // One word, as documents may have millions of elements
  const uint64_t m_serial : 56;
  const uint64_t m_kind : 8;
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
  // Without a neighbour: at the end. Raises an error when the tree gets too deep.
  Element& Insert(std::unique_ptr<Element> element, Element* before = nullptr);
  std::unique_ptr<Element> Take(Element& element);  // out of this node

protected:
  using Element::Element;
  ContentNode(const ContentNode& other) noexcept : Element(other) {}  // without its children, see ElementCopy.h

private:
  // One has come or gone behind this one, or at the front.
  virtual void ChildrenChanged(const Element* /*behind*/) {}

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

// Elements without children.
constexpr bool IsLeaf(Kind kind) { return kind >= Kind::text_run; }
inline ContentNode* AsNode(Element* element) {
  return element && !IsLeaf(element->GetKind()) ? static_cast<ContentNode*>(element) : nullptr;
}
inline const ContentNode* AsNode(const Element* element) { return AsNode(const_cast<Element*>(element)); }

// What follows in the order of reading: the first child, the next neighbour, or that of the nearest parent that has
// one. Null behind the last element of `root`.
Element* NextInTree(const Element& element, const ContentNode& root);
// The same, but without the children of the element.
Element* NextBehind(const Element& element, const ContentNode& root);
// The deepest node that both stand in.
ContentNode* FindCommonParent(const Element& a, const Element& b);

}  // namespace qox::Layout
