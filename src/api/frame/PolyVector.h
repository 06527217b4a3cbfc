// What lies behind the vector handles of the C interface: a list that is filled once and then read.
#pragma once

#include <memory>
#include <vector>

#include "lumosa/QOX_ByteRange.h"
#include "lumosa/QOX_Types.h"

namespace qox {

class PolyVector {
public:
  virtual ~PolyVector() = default;  // frees the list, not what its elements own
  virtual uint32_t GetSize() const = 0;
  virtual void* GetData() = 0;
  virtual void* GetAt(uint32_t index) = 0;
  virtual void DestroyContents() {}
};

// A list of values: GetAt gives an element's address.
template <class T>
class PolyVectorValues : public PolyVector {
public:
  explicit PolyVectorValues(std::vector<T> items) noexcept : m_items(std::move(items)) {}
  uint32_t GetSize() const override { return static_cast<uint32_t>(m_items.size()); }
  void* GetData() override { return m_items.data(); }
  void* GetAt(uint32_t index) override { return &m_items[index]; }

protected:
  std::vector<T> m_items;
};
using PolyVectorByte = PolyVectorValues<unsigned char>;
using PolyVectorUInt32 = PolyVectorValues<uint32_t>;
using PolyVectorByteRange = PolyVectorValues<QOX_ByteRange>;

// A list of pointers or handles: GetAt gives the element itself.
template <class Pointer>
class PolyVectorBase : public PolyVectorValues<Pointer> {
public:
  using PolyVectorValues<Pointer>::PolyVectorValues;
  void* GetAt(uint32_t index) override { return this->m_items[index]; }
  void DestroyContents() override {
    for (Pointer& item : this->m_items) DestroyElement(item);
  }
  virtual void DestroyElement(Pointer&) {}
};

class PolyVectorUString final : public PolyVectorBase<QOX_UString> {
public:
  using PolyVectorBase::PolyVectorBase;
  void DestroyElement(QOX_UString& text) override;
};

namespace api {

inline QOX_Vector NewHandle(std::unique_ptr<PolyVector> vector) {
  return reinterpret_cast<QOX_Vector>(vector.release());
}

}  // namespace api
}  // namespace qox
