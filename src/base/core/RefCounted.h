// Intrusive reference counting. The last release stamps the count, so that an object whose destruction has begun
// can neither be taken again nor destroyed twice.
#pragma once

#include <atomic>
#include <cstdint>
#include <utility>

namespace qox {

class RefCountedObject {
public:
  RefCountedObject() noexcept = default;
  RefCountedObject(const RefCountedObject&) noexcept {}
  RefCountedObject& operator=(const RefCountedObject&) noexcept { return *this; }
  virtual ~RefCountedObject() = default;
  virtual const char* GetTypeName() const noexcept = 0;

  // Null when `object` is null or being destroyed.
  template <class T>
  static T* TryAddRef(T* object) noexcept {
    return object && object->m_count.fetch_add(1) >= 0 ? object : nullptr;
  }

  // Releases one reference; null when that destroyed the object.
  template <class T>
  static T* DropRef(T* object) noexcept {
    return object->ReleaseOne() ? nullptr : object;
  }

private:
  static constexpr int32_t kDying = -1234567;

  bool ReleaseOne() noexcept;  // true when this was the last one

  std::atomic<int32_t> m_count{0};
};

// A holder of one counted reference.
template <class T>
class RefPtr {
public:
  RefPtr() noexcept = default;
  RefPtr(std::nullptr_t) noexcept {}
  explicit RefPtr(T* object) noexcept : m_object(RefCountedObject::TryAddRef(object)) {}
  RefPtr(const RefPtr& other) noexcept : RefPtr(other.m_object) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> RefPtr(const RefPtr<U>& other)
  noexcept : RefPtr(other.get()) {}
  RefPtr(RefPtr&& other) noexcept : m_object(other.release()) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> RefPtr(RefPtr<U>&& other)
  noexcept : m_object(other.release()) {}
  // The new object is secured before the old one goes: it may live inside it.
  RefPtr& operator=(RefPtr other) noexcept {
    std::swap(m_object, other.m_object);
    return *this;
  }
  ~RefPtr() { reset(); }

  void reset() noexcept {
    if (T* object = std::exchange(m_object, nullptr)) RefCountedObject::DropRef(object);
  }
  // Gives the reference away, uncounted; Adopt takes such a one back.
  T* release() noexcept { return std::exchange(m_object, nullptr); }
  static RefPtr Adopt(T* counted) noexcept {
    RefPtr holder;
    holder.m_object = counted;
    return holder;
  }
  T* get() const noexcept { return m_object; }
  T& operator*() const noexcept { return *m_object; }
  T* operator->() const noexcept { return m_object; }
  explicit operator bool() const noexcept { return m_object != nullptr; }
  friend bool operator==(const RefPtr& a, const RefPtr& b) noexcept { return a.m_object == b.m_object; }

private:
  T* m_object = nullptr;
};

template <class T, class... Args>
RefPtr<T> MakeRef(Args&&... args) {
  return RefPtr<T>(new T(std::forward<Args>(args)...));
}

}  // namespace qox
