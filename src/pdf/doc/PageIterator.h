// Walks the pages of a document. It remembers its path from the root of the page tree, so a step to the next page
// takes a few lookups, not a search.
#pragma once

#include <cstdint>
#include <memory>

#include "pdf/doc/Page.h"

namespace qox::PDF {

class iPageIteratorImpl {
public:
  virtual ~iPageIteratorImpl() = default;
  virtual uint32_t GetPageNumber() const = 0;  // 0 at the end
  // The path: its first level is the root, its last one the node that has the page.
  virtual uint32_t GetKidsIndexStackSize() const = 0;
  virtual uint32_t GetKidsIndex(int32_t level) const = 0;  // the place in the /Kids of the level's node
  virtual SDF::Obj* GetNode(int32_t level) const = 0;
  virtual bool IsPathValid() const = 0;  // false when the tree was changed there since the last step
  virtual SDF::Obj* RemoveEntry() = 0;   // takes the page out of the tree and goes on to the next one
  virtual void FixParentLinks() = 0;     // along the path
  virtual Page Current() const = 0;
  virtual void increment() = 0;
  virtual void decrement() = 0;
  virtual std::unique_ptr<iPageIteratorImpl> Clone() const = 0;
};

class PageIterator {
public:
  // At the page of this number, or at the end when there is none.
  PageIterator(SDF::Obj* page_root, uint32_t number);
  explicit PageIterator(std::unique_ptr<iPageIteratorImpl> impl) noexcept : m_impl(std::move(impl)) {}
  PageIterator(const PageIterator& other) : m_impl(other.m_impl->Clone()) {}
  PageIterator(PageIterator&&) noexcept = default;
  PageIterator& operator=(PageIterator other) noexcept {
    m_impl.swap(other.m_impl);
    return *this;
  }

  bool AtEnd() const { return m_impl->GetPageNumber() == 0; }
  uint32_t GetPageNumber() const { return m_impl->GetPageNumber(); }
  Page Current() const { return m_impl->Current(); }
  void Advance(int32_t count);
  PageIterator& operator++() {
    m_impl->increment();
    return *this;
  }
  PageIterator& operator--() {
    m_impl->decrement();
    return *this;
  }
  iPageIteratorImpl& GetImpl() const noexcept { return *m_impl; }
  friend bool operator==(const PageIterator& a, const PageIterator& b) {
    return a.GetPageNumber() == b.GetPageNumber() && (a.AtEnd() || a.Current() == b.Current());
  }

private:
  std::unique_ptr<iPageIteratorImpl> m_impl;
};

}  // namespace qox::PDF
