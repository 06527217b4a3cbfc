// A value that few have: who lacks it spends no more than a pointer.
#pragma once

#include <memory>
#include <utility>

namespace qox::Layout {

template <class T>
class Rare {
public:
  Rare() noexcept = default;
  Rare(T value) : m_value(std::make_unique<T>(std::move(value))) {}
  Rare(const Rare& other) : m_value(other ? std::make_unique<T>(*other) : nullptr) {}
  Rare(Rare&&) noexcept = default;
  Rare& operator=(Rare other) noexcept {
    m_value = std::move(other.m_value);
    return *this;
  }

  explicit operator bool() const noexcept { return m_value != nullptr; }
  T& operator*() & noexcept { return *m_value; }
  const T& operator*() const& noexcept { return *m_value; }
  T&& operator*() && noexcept { return std::move(*m_value); }  // as of std::optional: else it would be copied
  T* operator->() noexcept { return m_value.get(); }
  const T* operator->() const noexcept { return m_value.get(); }
  T& Own() {  // is made when it is missing
    if (!m_value) emplace();
    return *m_value;
  }
  void emplace() { m_value = std::make_unique<T>(); }
  void reset() noexcept { m_value.reset(); }

private:
  std::unique_ptr<T> m_value;
};

}  // namespace qox::Layout
