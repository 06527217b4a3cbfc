// A part of a value that its copies share until one of them changes it. One that was never changed takes no memory.
#pragma once

#include <atomic>
#include <cstdint>
#include <utility>

namespace qox::PDF {

template <class T>
class SharedPart {
public:
  SharedPart() noexcept = default;
  SharedPart(const SharedPart& other) noexcept : m_cell(other.m_cell) {
    if (m_cell) m_cell->owners.fetch_add(1, std::memory_order_relaxed);
  }
  SharedPart(SharedPart&& other) noexcept : m_cell(std::exchange(other.m_cell, nullptr)) {}
  SharedPart& operator=(SharedPart other) noexcept {
    std::swap(m_cell, other.m_cell);
    return *this;
  }
  ~SharedPart() {
    if (m_cell && m_cell->owners.fetch_sub(1, std::memory_order_acq_rel) == 1) delete m_cell;
  }

  const T& operator*() const noexcept { return m_cell ? m_cell->value : Initial(); }
  const T* operator->() const noexcept { return &**this; }

  T& Edit() {
    if (!m_cell || m_cell->owners.load(std::memory_order_acquire) != 1) *this = SharedPart(new Cell(**this));
    return m_cell->value;
  }

private:
  struct Cell {
    explicit Cell(const T& v) : value(v) {}
    T value;
    std::atomic<uint32_t> owners{1};
  };
  explicit SharedPart(Cell* cell) noexcept : m_cell(cell) {}
  static const T& Initial() noexcept {
    static const T value;
    return value;
  }

  Cell* m_cell = nullptr;
};

}  // namespace qox::PDF
